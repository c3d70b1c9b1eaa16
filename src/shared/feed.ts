import { createHash } from "node:crypto";
import { isOnThisMachine } from "./this-machine.ts";
import { isRecord, type UnknownRecord } from "./unknown-values.ts";
import { compareVersions } from "./versions.ts";

interface Download {
  readonly url: string;
  readonly sha256: string;
  readonly size: number;
}

export interface Release {
  readonly version: string;
  readonly build: string;
  readonly date: string;
  readonly notes: string;
  readonly commit: string;
  /** Percentage of installations that are offered the release. */
  readonly rollout: number;
  readonly pulled: boolean;
  /** The lowest macOS version that may install it. */
  readonly minOS: string;
  readonly zip: Download;
  readonly dmg?: Download;
}

interface Feed {
  readonly schema: 1;
  readonly paused: boolean;
  /** Builds below it update without being asked; empty for none. */
  readonly minimumBuild: string;
  /** Highest build first. */
  readonly releases: readonly Release[];
}

/** What the choice of a release depends on besides the feed. */
export interface Running {
  readonly build: string;
  readonly os: string;
  readonly installation: string;
}

export interface Choice {
  readonly release: Release;
  readonly forced: boolean;
}

/** Reads a feed, or nothing when the text isn't one this build understands. Faulty releases are left out. */
export function parseFeed(body: string, feedUrl: string): Feed | undefined {
  const feed = parseObject(body);
  if (feed?.schema !== 1 || !Array.isArray(feed.releases)) return undefined;
  const { origin } = new URL(feedUrl);
  return {
    schema: 1,
    paused: feed.paused === true,
    minimumBuild: dottedBuild(feed.minimumBuild) ?? "",
    releases: feed.releases
      .flatMap((entry: unknown) => parseRelease(entry, origin) ?? [])
      .toSorted((left, right) => compareVersions(right.build, left.build)),
  };
}

/** The release this installation is offered now, if any. */
export function chooseRelease(feed: Feed, running: Running): Choice | undefined {
  const forced = feed.minimumBuild !== "" && compareVersions(running.build, feed.minimumBuild) < 0;
  const release = feed.releases.find(
    ({ build, pulled, minOS, rollout }) =>
      compareVersions(build, running.build) > 0 &&
      !pulled &&
      compareVersions(running.os, minOS) >= 0 &&
      (forced || (!feed.paused && cohort(running.installation, build) < rollout)),
  );
  return release && { release, forced };
}

/** Where an installation stands in a build's staged rollout, from 0 to 99: anew for every build. */
export function cohort(installation: string, build: string): number {
  return createHash("sha256").update(`${installation}:${build}`).digest().readUInt32BE(0) % 100;
}

/** The feed address a build may use, normalised; empty when it doesn't update itself. */
export function updateFeed(value: string): string {
  if (value === "") return "";
  const url = URL.canParse(value) ? new URL(value) : undefined;
  if (url?.protocol === "https:" || (url?.protocol === "http:" && isOnThisMachine(value))) return url.href;
  throw new Error(`The update feed must be an https address, not ${value}`);
}

function parseRelease(entry: unknown, origin: string): Release | undefined {
  if (!isRecord(entry)) return undefined;
  const version = shortText(entry.version);
  const build = dottedBuild(entry.build);
  const minOS = dottedBuild(entry.minOS);
  const zip = parseDownload(entry.zip, origin);
  const dmg = parseDownload(entry.dmg, origin);
  const { rollout } = entry;
  if (version === undefined || !build || !minOS || !zip) return undefined;
  if (typeof rollout !== "number" || !(rollout >= 0 && rollout <= 100)) return undefined;
  return {
    version,
    build,
    date: shortText(entry.date) ?? "",
    notes: shortText(entry.notes, 2048) ?? "",
    commit: shortText(entry.commit) ?? "",
    rollout,
    pulled: entry.pulled === true,
    minOS,
    zip,
    ...(dmg && { dmg }),
  };
}

/** A download counts only on the feed's own origin: whoever serves the feed answers for what it lists. */
function parseDownload(value: unknown, origin: string): Download | undefined {
  if (!isRecord(value)) return undefined;
  const url = shortText(value.url, 2048);
  const { sha256, size } = value;
  if (url === undefined || !URL.canParse(url) || new URL(url).origin !== origin) return undefined;
  if (typeof sha256 !== "string" || !/^[0-9a-f]{64}$/.test(sha256)) return undefined;
  if (typeof size !== "number" || !Number.isSafeInteger(size) || size <= 0) return undefined;
  return { url, sha256, size };
}

function dottedBuild(value: unknown): string | undefined {
  const text = shortText(value);
  return text !== undefined && /^[0-9]+(\.[0-9]+){0,2}$/.test(text) ? text : undefined;
}

function shortText(value: unknown, limit = 64): string | undefined {
  return typeof value === "string" && value.length <= limit ? value : undefined;
}

function parseObject(text: string): UnknownRecord | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isRecord(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
