import { act, fireEvent, render } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { LayeredPicture } from "./layered-picture.tsx";
import type { LocalPicture } from "./local-pictures.ts";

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

test("a picture at hand moves from the message field into the message without a flash", () => {
  const local: LocalPicture = { id: "1", state: "ready", url: "blob:cup" };
  const startsHidden = () => {
    const { container, unmount } = render(<LayeredPicture local={local} />);
    const picture = container.querySelector("img")!;
    const isHidden = picture.className.includes("opacity-0");
    fireEvent.load(picture);
    unmount();
    return isHidden;
  };
  expect([startsHidden(), startsHidden()]).toEqual([true, false]);
});
