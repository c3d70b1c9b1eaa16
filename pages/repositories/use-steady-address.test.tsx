import { focusManager, onlineManager } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useSteadyAddress } from "./use-steady-address.ts";

/** How the store of files answers, one request after the other; the last answer stays. */
let answers: (Response | "lost")[];
const fetched = vi.fn<typeof fetch>();
const here = () => new Response("h", { status: 206 });
const refused = () => new Response("Try later.", { status: 503 });

beforeEach(() => {
  answers = [here()];
  fetched.mockReset().mockImplementation(async () => {
    const answer = answers.length > 1 ? answers.shift()! : answers[0]!;
    if (answer === "lost") throw new TypeError("Failed to fetch");
    return answer.clone();
  });
  vi.stubGlobal("fetch", fetched);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  focusManager.setFocused(undefined);
  onlineManager.setOnline(true);
});

/** A film whose address is another one each time that it is asked for. */
function showFilm() {
  let asked = 0;
  const renew = async () => `film?${(asked += 1)}`;
  return renderHook((props) => useSteadyAddress({ item: "film", url: "film", renew, ...props }), {
    initialProps: {},
  });
}

test("a file that fails comes back once its bytes do, as often as they go, and is given up when it fails with them", async () => {
  const { result } = showFilm();
  const fail = () => act(async () => result.current.onError());
  answers = ["lost", refused(), here()];
  await fail();
  expect(result.current).toMatchObject({ isLost: true, isBroken: false });
  await waitFor(() => expect(result.current.src).toMatch(/^film\?3#/));
  expect(result.current).toMatchObject({ isLost: false, isBroken: false });

  answers = ["lost", here()];
  await fail();
  await waitFor(() => expect(result.current.src).toMatch(/^film\?4#/));
  await fail();
  expect(result.current).toMatchObject({ isLost: false, isBroken: true });
});

test("nothing is asked for while nobody sees the file, and there is no wait once somebody does or the network is back", async () => {
  // No wait ever ends.
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  const { result, rerender } = showFilm();
  /** With all that follows at once. */
  const after = (happen: () => void) =>
    act(async () => {
      happen();
      await new Promise(setImmediate);
    });
  for (const see of [
    (isSeen: boolean) => rerender({ isInView: isSeen }),
    (isSeen: boolean) => focusManager.setFocused(isSeen),
  ]) {
    fetched.mockClear();
    await after(() => see(false));
    await after(result.current.onError);
    expect(result.current.isLost).toBe(true);
    expect(fetched).not.toHaveBeenCalled();
    await after(() => see(true));
    expect(result.current.isLost).toBe(false);
  }

  answers = ["lost"];
  await after(() => onlineManager.setOnline(false));
  await after(result.current.onError);
  answers = [here()];
  expect(result.current.isLost).toBe(true);
  await after(() => onlineManager.setOnline(true));
  expect(result.current.isLost).toBe(false);
});

test("another file begins anew, and so does this one when somebody comes back to it", async () => {
  const { result, rerender } = renderHook((url: string) => useSteadyAddress({ item: url, url }), {
    initialProps: "film",
  });
  const fail = () => act(async () => result.current.onError());
  await fail();
  await waitFor(() => expect(result.current.isLost).toBe(false));
  await fail();
  expect(result.current.isBroken).toBe(true);
  rerender("song");
  expect(result.current).toMatchObject({ src: "song", isBroken: false });
  rerender("film");
  expect(result.current).toMatchObject({ src: "film", isBroken: false });
});
