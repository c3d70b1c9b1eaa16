/*
 * Checks how a feed's text becomes a list of releases, which release a given installation is
 * offered, and which feed addresses are accepted. The helpers build a valid release, wrap releases
 * in a feed and run the choice, so a test states only what differs from the valid case.
 */
import { expect, test } from "vitest";
import { chooseRelease, cohort, parseFeed, updateFeed, type Running } from "./feed.ts";

const feedUrl = "https://downloads.example/desktop/manifest.json";
const download = { url: "https://downloads.example/402.zip", sha256: "a".repeat(64), size: 10 };
const running: Running = { build: "401", os: "26.1", installation: "9b2c4a52-6d0e-4a77-8f0e-0d6cbb9b5f11" };

const release = (build: string, changes: object = {}) => ({
  version: `1.0.${build}`,
  build,
  minOS: "26.0",
  rollout: 100,
  zip: download,
  ...changes,
});

const parse = (releases: readonly object[], changes: object = {}) =>
  parseFeed(JSON.stringify({ schema: 1, releases, ...changes }), feedUrl);

/**
 * Gives the offered build, or undefined when there is none. The feed itself must parse, or the
 * choice fails on undefined.
 */
const offered = (releases: readonly object[], changes: object = {}, facts = running) =>
  chooseRelease(parse(releases, changes)!, facts)?.release.build;

test.each([
  ["another host", { url: "https://elsewhere.example/402.zip" }],
  ["another port", { url: "https://downloads.example:8443/402.zip" }],
  ["another scheme", { url: "http://downloads.example/402.zip" }],
  ["a relative address", { url: "/402.zip" }],
  ["a digest in capitals", { sha256: "A".repeat(64) }],
  ["no bytes", { size: 0 }],
  ["half a byte", { size: 1.5 }],
  ["more bytes than a number holds", { size: 2 ** 53 }],
])("a download with %s drops its release, and only the disk image where it is one", (_, fault) => {
  // The same faulty download is tried in both places: as the zip it costs the whole release, as
  // the optional `dmg` only that entry. 2 ** 53 is one above the largest safe integer.
  const faulty = { ...download, ...fault };
  expect(parse([release("402", { zip: faulty })])?.releases).toEqual([]);
  const [kept] = parse([release("402", { dmg: faulty })])!.releases;
  expect(kept).toMatchObject({ build: "402", zip: download });
  expect(kept).not.toHaveProperty("dmg");
});

test("faulty releases are dropped, faulty details emptied, and the rest sorted highest first", () => {
  // Builds are compared as numbers: as text, "9" would come before "402". Faults in build, rollout
  // or minimum system drop a release, while those in notes, date or `pulled` fall back to empty or
  // false.
  const feed = parse([
    release("9"),
    release("1.2.3.4"),
    release("403", { rollout: 101 }),
    release("404", { minOS: "26.x" }),
    null as unknown as object,
    release("402", { notes: "n".repeat(2049), date: 5, pulled: "true" }),
  ]);
  expect(feed?.releases.map(({ build }) => build)).toEqual(["402", "9"]);
  expect(feed?.releases[0]).toMatchObject({ notes: "", date: "", pulled: false });
});

test.each(["", "null", "[]", '{"schema":2,"releases":[]}', '{"schema":1}', "<html>"])(
  "%s is no feed",
  (body) => expect(parseFeed(body, feedUrl)).toBeUndefined(),
);

// The Mac runs 26.1, so 404 is too new for it, and 405 is withdrawn, which leaves 403. A Mac
// already on 405 is not taken back to a lower build.
test("the newest release for this Mac is offered, in whatever order the feed lists them", () => {
  const releases = [
    release("402"),
    release("403"),
    release("404", { minOS: "26.2" }),
    release("405", { pulled: true }),
  ];
  expect(offered(releases)).toBe("403");
  expect(offered(releases.toReversed())).toBe("403");
  expect(offered(releases, {}, { ...running, build: "405" })).toBeUndefined();
});

test("a staged release goes to its share of installations, the one below it to the others", () => {
  // The place is worked out for this installation and build 405. The rollout must exceed it: at a
  // place of 37, a rollout of 37 leaves the installation out and 37.5 lets it in.
  const place = cohort(running.installation, "405");
  expect(offered([release("405", { rollout: place }), release("404")])).toBe("404");
  expect(offered([release("405", { rollout: place + 0.5 }), release("404")])).toBe("405");
});

test("a pause and a rollout hold for everyone but builds below the minimum; a withdrawal holds for all", () => {
  const releases = [release("404", { pulled: true }), release("403", { rollout: 0 })];
  // Build 401 is not below a minimum of 401, so the rollout of 0 still holds. With a minimum of
  // 402 it is, and gets 403 despite rollout and pause, but never the withdrawn 404.
  expect(offered(releases, { minimumBuild: "401" })).toBeUndefined();
  expect(offered(releases, { minimumBuild: "402", paused: true })).toBe("403");
  expect(offered([release("402")], { paused: true })).toBeUndefined();
  // Only the boolean pauses a feed; the text "true" does not.
  expect(offered([release("402")], { paused: "true" })).toBe("402");
});

test("only a secure feed, or one on this Mac, is accepted", () => {
  expect(updateFeed("")).toBe("");
  // An address without a path comes back with a slash at its end.
  expect(updateFeed("https://downloads.example")).toBe("https://downloads.example/");
  expect(updateFeed("http://localhost:4000/feed")).toBe("http://localhost:4000/feed");
  // Plain http is refused for another host, as are other schemes and relative addresses, and the
  // error repeats the value.
  for (const value of ["http://10.0.0.1/feed", "ftp://localhost/feed", "feed.json"])
    expect(() => updateFeed(value)).toThrow(`The update feed must be an https address, not ${value}`);
});
