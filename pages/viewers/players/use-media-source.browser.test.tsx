/*
 * Plays a real clip in a browser, pauses it and swaps its address, once with a media error in
 * place and once without. The position has to carry over in both cases, while playing goes on by
 * itself only after the failure.
 */
import { render } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import clip from "~/packages/samples/files/first-look.mp4?url";
import { useMediaSource } from "./use-media-source.ts";

function Film({ src }: { readonly src: string }) {
  const [video, setVideo] = useState<HTMLVideoElement | null>(null);
  useMediaSource(video, src, 2);
  return <video ref={setVideo} muted />;
}

test.each([
  ["a failure", true],
  ["a person", false],
])("what %s has paused plays on under another address: %s", async (_, hasFailed) => {
  const { container, rerender } = render(<Film src={clip} />);
  const video = container.querySelector("video")!;
  await video.play();
  await expect.poll(() => video.currentTime).toBeGreaterThan(2);
  const paused = new Promise((resolve) => video.addEventListener("pause", resolve, { once: true }));
  // As a browser does when a film's bytes stop to come.
  Object.defineProperty(video, "error", { configurable: true, value: hasFailed ? {} : null });
  video.pause();
  await paused;
  const left = video.currentTime;
  // Deleting the element's own property brings back the built-in error getter, so the new address
  // is judged by its real state.
  Reflect.deleteProperty(video, "error");
  rerender(<Film src={`${clip}?again`} />);
  await expect.poll(() => video.readyState).toBeGreaterThan(1);
  expect(video.currentTime).toBeGreaterThanOrEqual(left - 0.1);
  expect(video.paused).toBe(!hasFailed);
});
