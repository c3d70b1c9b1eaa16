/*
 * Builds the markup of a board, with rows of outputs in their own shapes, and of the groups in a
 * filmstrip. For a board, each row is first summed up in numbers for the style sheet, then each
 * item becomes a tile from tileWith with a caption line under it. A filmstrip goes from group to
 * button in the same way. Everything is returned as a string and no state is kept.
 */
import { aspectNumber, aspectStyle } from "../aspects.ts";
import { element, escaped } from "../elements.ts";
import { clockTime } from "../formats.ts";
import { icon } from "../icons.ts";
import { kindIcons } from "../kinds.ts";
import { phraseMarkup } from "../words.ts";
import { tileWith } from "./tiles.ts";

interface BoardItem {
  readonly id?: string;
  readonly kind?: string;
  readonly aspect?: string;
  readonly src?: string;
  /** Being made right now. */
  readonly now?: boolean;
  /** What exists already, shown faintly under what is to come. */
  readonly ground?: string;
  readonly label?: string;
  readonly when?: string;
  readonly words?: string;
}

interface StripItem {
  readonly id: string;
  readonly aspect?: string;
  readonly state?: string;
  readonly label?: string;
  readonly poster?: string;
  readonly duration?: number;
}

interface StripGroup {
  readonly label: string;
  readonly items: readonly StripItem[];
}

/**
 * The default shape in the items and in the row's sum alike; the two have to agree for the sum to
 * fit its items.
 */
const wide = "16:9";

/** One output of a run, before and while it is made, and when it is there. */
export function boardItem(given: BoardItem): string {
  const { id = "", kind = "image", aspect = wide, src, now = false, ground, label = "", when = "" } = given;
  // A src decides first: what is there has no state, even if now is still set. Without it, now
  // gives "loading" and anything else "empty".
  const state = src ? undefined : now ? "loading" : "empty";
  // Under a finished picture lies nothing. Before that it is the ground if there is one, or else
  // the icon of the kind, with "image" for a kind that has none.
  const beneath = src
    ? ""
    : ground
      ? element("img", { class: "zk-ground", src: ground, alt: "" })
      : element("span", { class: "zk-board-icon" }, icon(kindIcons[kind] ?? "image"));
  const working = element("span", { class: "zk-state", "data-state": "working" });
  const status = now && !src ? element("span", { class: "zk-tile-status" }, working) : "";
  // The tag is false, not left out, because a tile of kind "video" would otherwise bring a tag of
  // its own.
  const shown = { kind, aspect, tag: false, ...(src && { src }), ...(state && { state }) } as const;
  const picture = tileWith(shown, beneath + status);
  // Words count only while the item is being made. If they are missing or empty, the line falls
  // back to when and isn't marked as live.
  const live = now ? given.words : undefined;
  const words = element("span", { class: "zk-words" }, phraseMarkup(live || when, Boolean(live)));
  return element(
    "div",
    {
      class: "zk-board-item",
      style: `--arn:${(aspectNumber(aspect) ?? 1).toFixed(4)}`,
      "data-now": now,
      "data-id": id,
    },
    picture,
    element(
      "p",
      { class: "zk-meta" },
      element("span", {}, label),
      element("span", { "data-when": escaped(when) }, words),
    ),
  );
}

export function board(rows: readonly (readonly BoardItem[])[]): string {
  const shown = rows.map((items) => {
    // Adds up the same ratios that the items carry as --arn, with 1 for a shape that can't be
    // read. A row of "16:9" and "1:1" gives 1.7778 + 1, so --sum is 2.778 and --n is 2.
    const sum = items.reduce((before, { aspect = wide }) => before + (aspectNumber(aspect) ?? 1), 0);
    const style = `--sum:${sum.toFixed(3)};--n:${items.length}`;
    return element("div", { class: "zk-board-row", style }, ...items.map(boardItem));
  });
  return element("div", { class: "zk-board" }, ...shown);
}

/** The groups of a filmstrip; the page puts them into a `zk-strip`. */
export function strip(groups: readonly StripGroup[], current?: string): string {
  return groups
    .map(({ label, items }) =>
      element(
        "div",
        { class: "zk-strip-group" },
        element("span", { class: "zk-strip-label" }, label),
        element("div", { class: "zk-strip-row" }, ...items.map((item) => stripItem(item, current))),
      ),
    )
    .join("");
}

/**
 * The id serves as the spoken name where there is no label. A duration of 0 shows no time, just
 * like a missing one.
 */
function stripItem(item: StripItem, current: string | undefined): string {
  const { id, aspect = wide, state, label, poster = "", duration } = item;
  return element(
    "button",
    {
      type: "button",
      class: "zk-strip-item",
      "data-id": id,
      "data-aspect": aspect,
      style: aspectStyle(aspect),
      "data-state": state,
      "aria-current": id === current && "true",
      "aria-label": escaped(label ?? id),
    },
    element("img", { src: poster, alt: "", loading: "lazy" }),
    duration ? element("span", { class: "zk-onmedia" }, clockTime(duration)) : "",
  );
}
