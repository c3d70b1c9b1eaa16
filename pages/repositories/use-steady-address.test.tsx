import { onlineManager } from "@tanstack/react-query";
import { act, renderHook } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { useSteadyAddress } from "./use-steady-address.ts";

afterEach(() => onlineManager.setOnline(true));

test("what breaks off without a network goes on under the address that comes once it is back", async () => {
  let renewed = (): void => undefined;
  const renewal = new Promise<void>((resolve) => (renewed = resolve));
  const { result, rerender } = renderHook(({ url }) => useSteadyAddress("film", url, () => renewal), {
    initialProps: { url: "first" },
  });
  act(() => onlineManager.setOnline(false));
  act(() => result.current.onError());
  expect(result.current).toMatchObject({ src: "first", isBroken: false });
  act(() => onlineManager.setOnline(true));
  rerender({ url: "second" });
  await act(async () => renewed());
  expect(result.current).toMatchObject({ src: "second", isBroken: false });

  // While it plays, a newer address changes nothing. One that fails at once can't be shown at all.
  rerender({ url: "third" });
  expect(result.current.src).toBe("second");
  act(() => result.current.onError());
  expect(result.current).toMatchObject({ src: "third", isBroken: false });
  act(() => result.current.onError());
  expect(result.current.isBroken).toBe(true);
});
