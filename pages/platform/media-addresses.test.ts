import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { MediaAddresses } from "./media-addresses.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const trustMs = 45 * 60_000;

function open() {
  const onStale = vi.fn<() => void>();
  const media = new MediaAddresses({ origin: "https://api", now: Date.now, onStale });
  return { media, onStale, signedIn: (mediaToken: string) => media.track(Promise.resolve({ mediaToken })) };
}

test("keeps an address while its token is trusted, though a newer token came", async () => {
  const { media, signedIn } = open();
  await signedIn("one");
  const first = media.urlOf("/images/ada");
  expect(first).toBe("https://api/api/media/one/images/ada");
  vi.advanceTimersByTime(trustMs / 2);
  await signedIn("two");
  expect(media.urlOf("/images/ada")).toBe(first);
  expect(media.urlOf("/images/bob")).toContain("/two/");
  vi.advanceTimersByTime(trustMs / 2);
  expect(media.urlOf("/images/ada")).toContain("/two/");
});

test("gives no address of one account to the next", async () => {
  const { media, signedIn } = open();
  await signedIn("ada");
  media.urlOf("/images/me");
  media.startSession();
  await signedIn("bob");
  expect(media.urlOf("/images/me")).toContain("/bob/");
  await signedIn("");
  expect(media.urlOf("/images/me")).toBe("https://api/api/media//images/me");
});

test("an older answer that comes late changes nothing", async () => {
  const { media, signedIn } = open();
  let answerFirst!: (answer: { mediaToken: string }) => void;
  const first = media.track(new Promise<{ mediaToken: string }>((resolve) => (answerFirst = resolve)));
  await signedIn("new");
  answerFirst({ mediaToken: "old" });
  await first;
  expect(media.urlOf("/images/ada")).toContain("/new/");
});

test("asks once for a fresh token when the one it has grew old", async () => {
  const { media, onStale, signedIn } = open();
  await signedIn("one");
  vi.advanceTimersByTime(trustMs);
  media.urlOf("/images/ada");
  media.urlOf("/images/bob");
  expect(onStale).not.toHaveBeenCalled();
  vi.runAllTimers();
  media.urlOf("/images/ada");
  vi.runAllTimers();
  expect(onStale).toHaveBeenCalledOnce();
});

test("remembers 500 addresses at most", async () => {
  const { media, signedIn } = open();
  await signedIn("one");
  for (let image = 0; image <= 500; image++) media.urlOf(`/images/${image}`);
  await signedIn("two");
  expect(media.urlOf("/images/1")).toContain("/one/");
  expect(media.urlOf("/images/0")).toContain("/two/");
});
