import { focusManager, onlineManager } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { untilAnswered } from "~/pages/api/repeat.ts";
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
  vi.spyOn(untilAnswered, "retryDelay").mockReturnValue(0);
});
afterEach(() => {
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
  answers = ["lost", refused(), "lost", here()];
  await fail();
  expect(result.current).toMatchObject({ isLost: true, isBroken: false });
  await waitFor(() => expect(result.current.src).toMatch(/^film\?4#/));
  expect(result.current).toMatchObject({ isLost: false, isBroken: false });

  answers = ["lost", here()];
  await fail();
  await waitFor(() => expect(result.current.src).toMatch(/^film\?5#/));
  await fail();
  expect(result.current).toMatchObject({ isLost: false, isBroken: true });
});

test("nothing is asked for while nobody sees the file, and there is no wait once somebody does or the network is back", async () => {
  vi.spyOn(untilAnswered, "retryDelay").mockReturnValue(2 ** 30);
  const { result, rerender } = showFilm();
  const fail = () => act(async () => result.current.onError());
  const isBack = () => waitFor(() => expect(result.current.isLost).toBe(false));
  for (const see of [
    (isSeen: boolean) => rerender({ isInView: isSeen }),
    (isSeen: boolean) => focusManager.setFocused(isSeen),
  ]) {
    fetched.mockClear();
    act(() => see(false));
    await fail();
    expect(result.current.isLost).toBe(true);
    expect(fetched).not.toHaveBeenCalled();
    act(() => see(true));
    await isBack();
  }

  answers = ["lost"];
  act(() => onlineManager.setOnline(false));
  await fail();
  await waitFor(() => expect(result.current.isLost).toBe(true));
  answers = [here()];
  act(() => onlineManager.setOnline(true));
  await isBack();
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
