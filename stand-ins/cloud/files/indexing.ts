import { thumbHashToAverageRGBA } from "thumbhash";
import type { SampleDescription } from "~/packages/samples/descriptions.ts";
import type { Cloud } from "../cloud.ts";
import { descriptionOf } from "./sample-contents.ts";

interface Indexed {
  readonly status: string;
  readonly described?: SampleDescription;
}

const queuedMs = 2000;
const indexingMs = 6000;

/** When somebody first asked about a content, which is what gets it indexed. */
const askedAt = new Map<string, number>();

/** What is found out about a content, and how far that is; nothing for what was never stored here. */
export function indexOf(cloud: Cloud, contentId: string, now = Date.now()): Indexed | undefined {
  const described = descriptionOf(contentId);
  if (described) return { status: "ready", described };
  const preview = cloud.state.previews[contentId];
  if (!preview) return undefined;
  if (preview.state !== "pending" && !preview.thumbhash) return { status: "excluded" };
  const asked = askedAt.get(contentId) ?? now;
  askedAt.set(contentId, asked);
  if (preview.state === "pending" || now - asked < queuedMs) return { status: "queued" };
  if (now - asked < indexingMs) return { status: "indexing" };
  const { width, height, thumbhash } = preview;
  const summary = `A picture of ${width} × ${height} pixels, mostly ${toneOf(thumbhash)}.`;
  return { status: "ready", described: { summary, moments: [] } };
}

function toneOf(thumbhash: string): string {
  const { r, g, b } = thumbHashToAverageRGBA(Buffer.from(thumbhash, "base64"));
  const most = Math.max(r, g, b);
  const spread = most - Math.min(r, g, b);
  if (spread < 0.08) return most > 0.75 ? "white" : most < 0.25 ? "black" : "grey";
  if (most === r) return g > (r + b) / 2 ? "yellow" : "red";
  return most === g ? "green" : "blue";
}
