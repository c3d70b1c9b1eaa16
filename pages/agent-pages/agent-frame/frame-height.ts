import { agentPageLimits } from "../protocol/limits.ts";

interface FrameHeight {
  /** Takes the height that the page says it needs. */
  readonly report: (height: number) => void;
  readonly stop: () => void;
}

interface Report {
  readonly frameHeight: number;
  readonly margin: number;
  readonly at: number;
}

const loopMs = 300;
const probeMs = 500;
const probeBy = 40;

/**
 * Makes a frame as tall as its page. A page that is as tall as its frame, whatever that is, would grow for ever: it gets
 * a fixed height instead.
 */
export function followPageHeight(set: (height: number) => void, expand: () => void): FrameHeight {
  const { minHeight, maxHeight } = agentPageLimits;
  let frameHeight: number = minHeight;
  let last: Report | undefined;
  let probe: ReturnType<typeof setTimeout> | undefined;

  const resize = (height: number): void => {
    frameHeight = height;
    set(height);
  };
  return {
    report: (height) => {
      const target = Math.ceil(Math.min(Math.max(height, minHeight), maxHeight));
      const margin = height - frameHeight;
      clearTimeout(probe);
      const grows =
        last !== undefined &&
        last.frameHeight !== frameHeight &&
        performance.now() - last.at < loopMs &&
        Math.abs(margin - last.margin) <= 1;
      if (grows) {
        expand();
        return;
      }
      const isFirst = last === undefined;
      last = { frameHeight, margin, at: performance.now() };
      if (isFirst && Math.abs(margin) <= 1) {
        resize(frameHeight + probeBy);
        probe = setTimeout(() => resize(target), probeMs);
      } else resize(target);
    },
    stop: () => clearTimeout(probe),
  };
}
