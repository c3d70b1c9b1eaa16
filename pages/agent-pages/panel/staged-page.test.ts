import { expect, test } from "vitest";
import type { PageChoice } from "./page-choice.ts";
import { type StagedPage, stagePage } from "./staged-page.ts";

const page = (key: string, html?: string): PageChoice => ({
  key,
  sessionId: "s",
  repositoryId: "",
  shown: {
    kind: "live",
    revisionId: "",
    live: html === undefined,
    ...(html !== undefined && { building: { key, html, streamed: true } }),
  },
});
const loaded = ({ next }: StagedPage): StagedPage => ({ shown: next });

test("a page that loads comes to show, however fast the agent goes on", () => {
  const begun = stagePage({}, page("typing", "<p>"));
  const grown = stagePage(stagePage(begun, page("typing", "<p>Text")), page("file", "<p>Text"));
  expect(grown).toEqual({ shown: undefined, next: page("typing", "<p>Text") });
  const version = stagePage(loaded(grown), page("v1"));
  expect(version).toEqual({ shown: page("typing", "<p>Text"), next: page("v1") });
  expect(loaded(version)).toEqual({ shown: page("v1") });
});

test("who goes back before another version has loaded stays where they are", () => {
  const left = stagePage({ shown: page("v2") }, page("v1"));
  expect(stagePage(left, page("v2"))).toEqual({ shown: page("v2") });
  const still = { shown: page("v2") };
  expect(stagePage(still, page("v2"))).toBe(still);
});

test("nothing takes the place of a page in which somebody writes, and the newest comes once they are done", () => {
  const loading = stagePage({ shown: page("v1") }, page("v2"));
  const held = stagePage(loading, page("v2"), true);
  expect(held).toEqual({ shown: page("v1") });
  expect(stagePage(held, page("typing", "<p>"), true)).toBe(held);
  expect(stagePage(held, undefined, true)).toBe(held);
  expect(stagePage(held, page("v3"))).toEqual({ shown: page("v1"), next: page("v3") });
});
