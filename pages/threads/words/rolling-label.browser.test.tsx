/*
 * Checks in a real browser, with the real styles, that each change of words runs two fades in
 * sequence and removes the old words.
 */
import { render } from "@testing-library/react";
import { expect, test } from "vitest";
import "~/pages/ui/styles.css";
import { RollingLabel } from "./rolling-label.tsx";

test("changing words fade out before the next ones fade in, however often they change", async () => {
  const { container, rerender, findByText, queryByText } = render(<RollingLabel text="Thinking" />);
  for (const [before, after] of [
    ["Thinking", "Reading"],
    ["Reading", "Writing"],
    ["Writing", "Done"],
  ] as const) {
    rerender(<RollingLabel text={after} />);
    const fades = container.getAnimations({ subtree: true });
    expect(fades).toHaveLength(2);
    const [old, next] = fades.map(({ effect }) => effect!.getComputedTiming());
    // The new words' delay lasts exactly until the old ones' fade ends, so the two never overlap.
    expect(next!.delay).toBe(old!.endTime);
    await Promise.all(fades.map(({ finished }) => finished));
    await findByText(after);
    await expect.poll(() => queryByText(before)).toBeNull();
  }
});
