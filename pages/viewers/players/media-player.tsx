/*
 * Plays videos and sounds alike through one video element, which reaches the playback and source
 * hooks as state once it is mounted. The element's events report length, readiness, end and errors
 * to the playback state, and that state feeds the controls. A sound gets a card with compact
 * controls and a hidden element; a video gets a box with a spinner and a control bar, which a
 * portal may put elsewhere. Whether the box has been on screen decides how much is loaded ahead.
 */
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useState } from "react";
import { createPortal } from "react-dom";
import { Spinner } from "~/pages/ui/button.tsx";
import { cn } from "~/pages/ui/class-names.ts";
import type { MediaChapter } from "./chapters.ts";
import { CompactAudioControls } from "./compact-audio-controls.tsx";
import { PlayerControls } from "./player-controls.tsx";
import { useMediaSource } from "./use-media-source.ts";
import { usePlayback } from "./use-playback.ts";
import { type SoundReference, useSoundPeaks } from "./use-sound-peaks.ts";

/** What keys do to a player. */
export interface MediaPlayerHandle {
  readonly skip: (seconds: number) => void;
  readonly step: (frames: number) => void;
  readonly toggle: () => void;
  readonly mute: () => void;
}

interface MediaPlayerProps {
  readonly ref?: Ref<MediaPlayerHandle>;
  readonly src: string;
  readonly poster?: string | undefined;
  readonly chapters?: readonly MediaChapter[] | undefined;
  /** Makes it the player of a sound. */
  readonly sound?: SoundReference | undefined;
  /** The person opened this medium: it may start by itself. */
  readonly opened?: boolean;
  readonly active?: boolean;
  readonly onError: () => void;
  /** Tells the width by the height, once known. */
  readonly onShape?: (aspect: number) => void;
  /** Where a video's controls show, if not under the video. */
  readonly controls?: HTMLElement | null;
  /** The viewer around the video, whose stage fills the screen and has the keys; else the video's own box does. */
  readonly viewer?: { readonly stage: HTMLElement | null };
  /** At the end of a sound's row. */
  readonly action?: ReactNode;
}

/**
 * Width by height told to onShape for a sound, which has no picture to measure.
 */
const soundAspect = 4;

/** Plays a video or a sound. */
export function MediaPlayer(props: MediaPlayerProps) {
  const { ref, src, poster, chapters, sound, opened = false, active = true, onError, onShape } = props;
  const [box, setBox] = useState<HTMLElement | null>(null);
  // State and not a ref: the hooks below take the element as an argument, so its mounting has to
  // cause a render.
  const [media, setMedia] = useState<HTMLVideoElement | null>(null);
  const [aspect, setAspect] = useState<number>();
  const { isVisible, isSeen } = useVisibility(box);
  const playback = usePlayback({ media, sound, isOpened: opened, isActive: active, isVisible });
  // Peaks are asked for once the card has been on screen, and scrolling it away again does not
  // withdraw the request.
  const wave = useSoundPeaks(isSeen ? sound : undefined);
  const { playhead, isWanted, isReady, duration, toggle, skip, step, mute } = playback;
  // Without a dependency list the handle is renewed at each render, so keys reach the current
  // functions.
  useImperativeHandle(ref, () => ({ skip, step, toggle, mute }));
  useMediaSource(media, src);

  // Falsy until there is a playhead, and until then neither kind of controls is rendered.
  const scrubber = playhead && {
    playhead,
    duration,
    disabled: !isReady,
    onSeek: playback.seek,
    onScrub: playback.setScrubbing,
    onToggle: toggle,
    media,
    isPlaying: isWanted,
  };
  const element = (
    // oxlint-disable-next-line jsx-a11y/media-has-caption -- people's own videos come without
    <video
      ref={setMedia}
      poster={poster}
      loop={!sound}
      playsInline
      preload={isSeen && !sound ? "auto" : "metadata"}
      hidden={sound !== undefined}
      onLoadedMetadata={({ currentTarget: { videoWidth, videoHeight, duration: length } }) => {
        // A 1920 by 1080 video gives 1.78 and a sound without a picture gives 4. A video without a
        // size gives undefined, so the box keeps its 4 / 3 and onShape is not called.
        const shape = videoWidth && videoHeight ? videoWidth / videoHeight : sound && soundAspect;
        if (shape) {
          setAspect(shape);
          onShape?.(shape);
        }
        // An endless or unknown length becomes 0, which the track takes as unknown and stays
        // disabled.
        playback.setDuration(Number.isFinite(length) ? length : 0);
        // With metadata preloading a browser may fetch too little of a sound for canplay to come,
        // so metadata is enough here.
        if (sound) playback.setReady(true);
      }}
      onDurationChange={({ currentTarget: { duration: length } }) =>
        playback.setDuration(Number.isFinite(length) ? length : 0)
      }
      onCanPlay={() => playback.setReady(true)}
      onEnded={playback.stop}
      onEmptied={() => playback.setReady(false)}
      onError={() => {
        playback.setReady(false);
        onError();
      }}
      onClick={toggle}
      className="size-full object-contain"
    />
  );
  if (sound)
    return (
      <div ref={setBox} className="w-full rounded-2xl bg-card p-4 shadow-ui-card">
        {element}
        {scrubber && <CompactAudioControls {...scrubber} wave={wave} action={props.action} />}
      </div>
    );
  // A viewer whose stage is still null passes null on; the box does not stand in for it.
  const bar = scrubber && (
    <PlayerControls
      {...scrubber}
      chapters={chapters}
      stage={props.viewer ? props.viewer.stage : box}
      sound={{
        muted: playback.isMuted,
        volume: playback.volume,
        onMute: mute,
        onVolume: playback.setVolume,
      }}
    />
  );
  return (
    <>
      <div
        ref={setBox}
        tabIndex={props.viewer ? undefined : -1}
        style={{ aspectRatio: aspect ?? 4 / 3 }}
        className={cn("relative max-h-full max-w-full overflow-hidden", props.controls && "size-full")}
      >
        {element}
        {!isReady && (
          <span className="absolute inset-0 grid place-items-center">
            <Spinner size="lg" label="Loading video" />
          </span>
        )}
      </div>
      {props.controls ? createPortal(bar, props.controls) : bar}
    </>
  );
}

/**
 * Tells whether the element is on screen now, and whether it ever was: the second is not reset.
 */
function useVisibility(element: HTMLElement | null) {
  const [isVisible, setVisible] = useState(false);
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    // The box is null at the first render; setting it runs the effect again.
    if (!element) return undefined;
    const observer = new IntersectionObserver((entries) => {
      // One callback can bring several changes in order, and the last is the current one.
      const isIntersecting = entries.at(-1)?.isIntersecting === true;
      setVisible(isIntersecting);
      if (isIntersecting) setSeen(true);
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [element]);
  return { isVisible, isSeen };
}
