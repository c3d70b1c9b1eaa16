/*
 * Checks the fill that the scrubber writes into its bar's style when the length arrives late.
 */
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import { MediaScrubber } from "./media-scrubber.tsx";

test("what is opened again where it was left shows nothing as played before its length is known", () => {
  const idle = () => {};
  // The playhead stays at 5 seconds: length 0 cuts it to 0, and length 20 gives 5 / 20 = 0.25.
  const scrubber = (duration: number) => (
    <MediaScrubber
      playhead={{ at: () => 5, follow: () => idle }}
      duration={duration}
      disabled={duration === 0}
      media={null}
      onSeek={idle}
      onScrub={idle}
      onToggle={idle}
    />
  );
  const { container, rerender } = render(scrubber(0));
  const played = () => container.querySelector<HTMLElement>("[data-part]")!.style.getPropertyValue("--f");
  expect(played()).toBe("0");
  rerender(scrubber(20));
  expect(played()).toBe("0.25");
});
