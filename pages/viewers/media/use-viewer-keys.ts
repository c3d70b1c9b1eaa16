import type { RefObject } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import type { MediaPlayerHandle } from "../players/media-player.tsx";
import type { ZoomPan } from "../zoom/zoom-pan.ts";
import type { ZoomAction } from "./use-picture-zoom.ts";
import type { ViewerMedia } from "./viewer-media.ts";

interface ViewerKeys {
  readonly root: RefObject<HTMLElement | null>;
  readonly stage: HTMLElement | null;
  readonly media: ViewerMedia | undefined;
  readonly player: RefObject<MediaPlayerHandle | null>;
  readonly zoom: ZoomPan | undefined;
  readonly onZoom: (action: ZoomAction) => void;
  readonly onStep: ((direction: 1 | -1) => void) | undefined;
  /** In a quick look Space closes, and keys work wherever the focus is. */
  readonly isPeek: boolean;
}

/** Towards which side a key leads; the view moves the other way. */
const arrows = {
  "viewer.left": [1, 0],
  "viewer.right": [-1, 0],
  "viewer.up": [0, 1],
  "viewer.down": [0, -1],
} as const;

export function useViewerKeys(keys: ViewerKeys): void {
  const { root, stage, media, player, zoom, onZoom, onStep, isPeek } = keys;
  const isPlayer = media?.kind === "video";
  const isVideo = isPlayer && !media.sound;
  const isOnStage = (): boolean => document.activeElement === stage;

  /** What an arrow would do now; nothing when it belongs to somebody else. */
  function arrow(
    [x, y]: readonly [number, number],
    event: KeyboardEvent,
    isPointed: boolean,
  ): (() => void) | undefined {
    if (isPlayer && x !== 0 && isOnStage()) return () => player.current?.skip(-x * (event.shiftKey ? 5 : 1));
    if (media?.kind === "image" && zoom?.view().pannable)
      return () => zoom.nudge(x, y, event.shiftKey ? 0.5 : 0.1);
    const isInStrip = event.target instanceof Element && event.target.closest("[data-strip]") !== null;
    if (onStep && x !== 0 && (isPointed || isInStrip || isOnStage())) return () => onStep(x > 0 ? -1 : 1);
    return undefined;
  }
  const arrowHandler = (direction: readonly [number, number], isPointed = false) => ({
    when: (event: KeyboardEvent) => arrow(direction, event, isPointed) !== undefined,
    run: (event: KeyboardEvent) => arrow(direction, event, isPointed)?.(),
  });
  const onPicture = (action: ZoomAction) => ({ when: () => !isPlayer, run: () => onZoom(action) });
  const onVideo = (run: () => void) => ({ when: () => isVideo, run });

  useShortcuts(
    "viewer",
    root,
    {
      "viewer.play": {
        when: () => isPlayer && !isPeek && isOnStage(),
        run: () => player.current?.toggle(),
      },
      "viewer.mute": { when: () => isPlayer, run: () => player.current?.mute() },
      "viewer.frameBack": onVideo(() => player.current?.step(-1)),
      "viewer.frameForward": onVideo(() => player.current?.step(1)),
      "viewer.zoomIn": onPicture("in"),
      "viewer.zoomOut": onPicture("out"),
      "viewer.fit": onPicture("fit"),
      "viewer.actual": onPicture("actual"),
      "viewer.left": arrowHandler(arrows["viewer.left"]),
      "viewer.right": arrowHandler(arrows["viewer.right"]),
      "viewer.up": arrowHandler(arrows["viewer.up"]),
      "viewer.down": arrowHandler(arrows["viewer.down"]),
    },
    { layer: isPeek },
  );
  useShortcuts(
    "viewer",
    root,
    {
      "viewer.left": arrowHandler(arrows["viewer.left"], true),
      "viewer.right": arrowHandler(arrows["viewer.right"], true),
    },
    { hover: true },
  );
}
