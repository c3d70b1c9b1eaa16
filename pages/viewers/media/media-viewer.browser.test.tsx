/*
 * Runs the media viewer in a real browser, with pictures drawn on the spot and a sample video. The
 * helpers wrap it in the providers it needs and a box of fixed size, so that widths can be
 * foretold. Loading, zooming and playback take time, so the tests wait for a visible result before
 * the next key or render; without that, a key could arrive before the picture has its size.
 */
import "~/pages/ui/styles.css";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import clip from "~/packages/samples/files/first-look.mp4?url";
import { sharedVolume } from "~/pages/ui/media/playback.ts";
import { TooltipProvider } from "~/pages/ui/tooltip.tsx";
import { MediaViewer } from "./media-viewer.tsx";
import type { ViewerImage, ViewerMedia } from "./viewer-media.ts";

/**
 * Other dimensions give another data URL, so the src alone tells which picture is shown.
 */
function picture(width: number, height: number): string {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  canvas.getContext("2d")!.fillRect(0, 0, width, height);
  return canvas.toDataURL();
}

function viewer(image: Partial<ViewerImage>, onStep?: (direction: 1 | -1) => void) {
  const common = { alt: "Cup", onError: () => undefined };
  return shownMedia({ kind: "image", src: "", item: "cup", standIns: [], ...common, ...image }, onStep);
}

/**
 * The box is half as wide and high as a picture of 1600 × 1200, which therefore fits at no more
 * than 50% and overflows at 100%.
 */
function shownMedia(media: ViewerMedia, onStep?: (direction: 1 | -1) => void) {
  return (
    <QueryClientProvider client={new QueryClient()}>
      <TooltipProvider>
        <div style={{ width: 800, height: 600 }}>
          <MediaViewer label="Cup" media={media} onStep={onStep} />
        </div>
      </TooltipProvider>
    </QueryClientProvider>
  );
}

/**
 * Looks the picture up anew on each call, since a change of source may bring another element.
 */
const shown = () => screen.findByRole<HTMLImageElement>("img", { name: "Cup" });

test("a small stand-in shows first, and the picture takes exactly its place", async () => {
  const standIns = [picture(20, 15)];
  const size = { width: 1600, height: 1200 };
  const { rerender } = render(viewer({ standIns, ...size }));
  expect((await shown()).src).toBe(standIns[0]);
  const before = (await shown()).getBoundingClientRect().toJSON();
  expect(before.width).toBeGreaterThan(600);

  const src = picture(1600, 1200);
  rerender(viewer({ src, standIns, ...size }));
  await expect.poll(async () => (await shown()).src).toBe(src);
  expect((await shown()).getBoundingClientRect().toJSON()).toEqual(before);
});

test("a picture that can't be read is reported, and one that was left isn't", async () => {
  const onError = vi.fn();
  const { rerender } = render(viewer({ src: "data:image/png,left", onError }));
  // Neither source can be read, but the first is replaced by another item at once, so one report
  // is expected and not two.
  rerender(viewer({ src: "data:image/png,broken", item: "bowl", onError }));
  await expect.poll(() => onError.mock.calls.length).toBe(1);
});

test("arrows go to the next file, or move a picture that is larger than the view", async () => {
  const onStep = vi.fn();
  render(viewer({ src: picture(1600, 1200) }, onStep));
  await shown();
  // Key presses go to the focused element, so the stage needs the focus first.
  screen.getByRole("application").focus();
  await userEvent.keyboard("{ArrowRight}{ArrowLeft}");
  expect(onStep.mock.calls).toEqual([[1], [-1]]);
  await userEvent.keyboard("0");
  await screen.findByRole("button", { name: "Zoom 100%, fit" });
  // At 100% the picture is 1600 wide. Only once it has outgrown the box does the next arrow have
  // something to move.
  await expect.poll(async () => (await shown()).getBoundingClientRect().width).toBeGreaterThan(1500);
  await userEvent.keyboard("{ArrowRight}");
  // Still the two calls from before the zoom: this arrow didn't change the file.
  expect(onStep).toHaveBeenCalledTimes(2);
});

test("a picture that gives way to a smaller one while it is looked at closely says so", async () => {
  const { rerender } = render(viewer({ src: picture(1600, 1200) }));
  await shown();
  screen.getByRole("application").focus();
  await userEvent.keyboard("0");
  await screen.findByRole("button", { name: "Zoom 100%, fit" });
  rerender(viewer({ src: picture(400, 300) }));
  // The note appears for a moment only, so its coming and its going are both awaited.
  expect(await screen.findByText(/^\d+% · lower resolution$/)).toBeVisible();
  await expect.poll(() => screen.queryByText(/lower resolution/)).toBeNull();
});

test("a click on a video keeps its keys: Space plays it, the arrows go through it, and M lets it be heard", async () => {
  // Without sound, the browser lets it start.
  sharedVolume.set({ muted: true, volume: 0 });
  const onStep = vi.fn();
  render(
    shownMedia({ kind: "video", item: "film", src: clip, alt: "Film", onError: () => undefined }, onStep),
  );
  const stage = screen.getByRole("application");
  const video = stage.querySelector("video")!;
  // A click switches between playing and pausing, so the video must be running before it is
  // clicked to pause.
  await expect.poll(() => video.paused).toBe(false);
  await userEvent.click(video);
  expect(document.activeElement).toBe(stage);
  await expect.poll(() => video.paused).toBe(true);
  // Read while paused, as the time would otherwise run on and blur the step of one second.
  const before = video.currentTime;
  await userEvent.keyboard("{ArrowRight}");
  await expect.poll(() => video.currentTime).toBeCloseTo(before + 1, 1);
  await userEvent.keyboard(" ");
  await expect.poll(() => video.paused).toBe(false);
  expect(onStep).not.toHaveBeenCalled();
  // Its volume was drawn to nothing.
  await userEvent.keyboard("m");
  // Lifting the mute alone would leave the volume at 0 and the video silent, so it is also raised
  // to 0.5.
  expect(sharedVolume.read()).toEqual({ muted: false, volume: 0.5 });
});
