import { act, fireEvent, render } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LayeredPicture } from "./layered-picture.tsx";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function show(thumbnail: string) {
  const { container, unmount } = render(<LayeredPicture placeholder="data:blurred" thumbnail={thumbnail} />);
  return { unmount, picture: () => container.querySelector<HTMLImageElement>(`img[src^="/small"]`) };
}

test("a picture that fails is tried again, each time later, and at once under a new address", () => {
  const { picture, unmount } = show("/small/cup?token=1");
  for (const seconds of [5, 10, 20]) {
    fireEvent.error(picture()!);
    act(() => void vi.advanceTimersByTime(seconds * 1000 - 100));
    expect(picture()).toBeNull();
    act(() => void vi.advanceTimersByTime(100));
    expect(picture()).not.toBeNull();
  }
  fireEvent.error(picture()!);
  unmount();
  expect(show("/small/cup?token=1").picture()).toBeNull();
  expect(show("/small/cup?token=2").picture()).not.toBeNull();
});

test("a picture that has loaded once shows at once when its row comes back", () => {
  const first = show("/small/bowl?token=1");
  expect(first.picture()).toHaveProperty("className", expect.stringContaining("opacity-0"));
  fireEvent.load(first.picture()!);
  first.unmount();
  const again = show("/small/bowl?token=2");
  expect(again.picture()?.className).not.toContain("opacity-0");
});
