import { useEffect, useEffectEvent, useRef } from "react";
import { type MotionTracks, renderMotionSound } from "./render.ts";
import type { RenderedSound } from "./samples.ts";
import type { SoundDesign } from "./sound-design.ts";

interface RenderRequest {
  readonly key: string;
  readonly design: SoundDesign;
  readonly tracks: MotionTracks;
  readonly apart: boolean;
}

interface SoundRenderScheduler {
  /** Asks for a render in place of the one asked for before. The same key again changes nothing. */
  readonly want: (key: string, design: SoundDesign, tracks?: MotionTracks, apart?: boolean) => void;
  readonly stop: () => void;
}

/** Without a sound when it couldn't be rendered. */
type OnDone = (key: string, sound: RenderedSound | undefined) => void;

/** Renders one sound at a time, once wishes have paused for the delay, and only what is wanted last. */
export function soundRenderScheduler(
  onDone: OnDone,
  delayMs = 200,
  render: typeof renderMotionSound = renderMotionSound,
): SoundRenderScheduler {
  let wanted: RenderRequest | undefined;
  let isRunning = false;
  let isStopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const restart = (): void => {
    clearTimeout(timer);
    timer = setTimeout(() => void run(), delayMs);
  };
  const run = async (): Promise<void> => {
    const request = wanted;
    if (isRunning || isStopped || !request) return;
    isRunning = true;
    const isSuperseded = (): boolean => isStopped || wanted !== request;
    const { key, design, tracks, apart } = request;
    const sound = await render(design, isSuperseded, tracks, apart).catch((error: unknown) => {
      console.error("The sound of a piece couldn't be rendered, so it stays silent", error);
      return undefined;
    });
    isRunning = false;
    if (isStopped) return;
    if (isSuperseded()) {
      restart();
      return;
    }
    wanted = undefined;
    onDone(key, sound);
  };

  return {
    want(key, design, tracks = {}, apart = false) {
      if (isStopped || wanted?.key === key) return;
      wanted = { key, design, tracks, apart };
      if (!isRunning) restart();
    },
    stop() {
      isStopped = true;
      wanted = undefined;
      clearTimeout(timer);
    },
  };
}

/** A scheduler that lives as long as its component, for use in effects. */
export function useSoundRenders(
  onDone: OnDone,
  delayMs?: number,
): { readonly current: SoundRenderScheduler | undefined } {
  const scheduler = useRef<SoundRenderScheduler>(undefined);
  const tellDone = useEffectEvent(onDone);
  useEffect(() => {
    const own = soundRenderScheduler((key, sound) => tellDone(key, sound), delayMs);
    scheduler.current = own;
    return own.stop;
  }, [delayMs]);
  return scheduler;
}
