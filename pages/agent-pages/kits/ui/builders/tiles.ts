/*
 * Builds tiles, the framed pictures used across the kit, and lays them out in grids and bands.
 * Every tile goes through tileWith, which writes the outer element with its attributes, lets
 * bodyOf choose the content by kind, and puts the caller's own markup, the empty notice, the tag,
 * the corner and the actions after it. Grids and bands take the facts off each tile and draw them
 * beneath it.
 */
import { aspectStyle } from "../aspects.ts";
import { attributes, element, escaped } from "../elements.ts";
import type { Facts } from "../facts.ts";
import { clockTime } from "../formats.ts";
import { icon } from "../icons.ts";
import { kindIcons } from "../kinds.ts";
import { optionalMeta } from "./facts.ts";

interface Tile {
  readonly kind?: string;
  readonly src?: string;
  readonly poster?: string;
  readonly video?: string;
  readonly aspect?: string;
  /** False for none, even where the kind has one of its own. */
  readonly tag?: string | false;
  readonly corner?: string;
  readonly state?: string;
  readonly doc?: string;
  readonly peaks?: readonly number[] | string;
  readonly members?: readonly string[];
  readonly actions?: string;
  readonly model?: string;
  readonly empty?: { readonly icon?: string; readonly title?: string; readonly text?: string };
  readonly as?: "button" | "figure";
  /** Plays the video while the pointer is over the tile. */
  readonly hover?: boolean;
  /** More attributes, as markup. */
  readonly attrs?: string;
  readonly alt?: string;
  readonly cls?: string;
  readonly fit?: string;
}

interface CaptionedTile extends Tile {
  readonly label?: string;
  readonly meta?: Facts;
}

export function tile(given: Tile): string {
  return tileWith(given, "");
}

/** A tile with more of its own after the picture. */
export function tileWith(given: Tile, inside: string): string {
  const { kind = "image", aspect = "16:9", state, model, as, attrs = "", cls, fit, empty } = given;
  const name = as === "button" ? "button" : "figure";
  // The shape is always in data-aspect, but a style is added only for one the style sheet has no
  // name for: "21:9" gets an --arn of 2.3333, "16:9" gets none.
  const look = attributes({
    type: as === "button" && "button",
    class: cls ? `zk-tile ${cls}` : "zk-tile",
    "data-kind": kind,
    "data-aspect": aspect,
    style: aspectStyle(aspect),
    "data-state": state,
    "data-model": model,
    "data-fit": fit,
  });
  // This is also the order in the page, so later parts lie after the picture. The state "empty"
  // alone draws no notice; it takes the texts in empty as well, and that lets a board item put its
  // own icon inside instead.
  const parts = [
    bodyOf(kind, given),
    inside,
    state === "empty" && empty ? emptyTile(kind, empty) : "",
    tagOf(kind, given.tag),
    given.corner ? element("span", { class: "zk-tile-corner" }, given.corner) : "",
    given.actions ? element("span", { class: "zk-tile-actions" }, given.actions) : "",
  ];
  // Goes in as finished markup, behind the tile's own attributes. HTML keeps the first of two
  // attributes with the same name, so attrs can add to those already written but not replace them.
  return `<${name}${look}${attrs && ` ${attrs}`}>${parts.join("")}</${name}>`;
}

/** How long a video is, for the corner of its tile. */
export function videoTag(seconds: number): string {
  return `${icon("play", 12, "zk-fill")}${clockTime(seconds)}`;
}

export function grid(tiles: readonly CaptionedTile[], { cols }: { readonly cols?: number } = {}): string {
  // The label and the facts are taken out first, as they belong under the tile and not in it.
  const figures = tiles.map(({ label, meta, ...given }) => {
    const caption = label ? element("figcaption", { class: "zk-option-label" }, label) : "";
    return element("figure", {}, tile(given), caption, optionalMeta(meta));
  });
  return element("div", { class: "zk-grid", "data-cols": cols }, ...figures);
}

/** Tiles of mixed shapes in one row of one height. */
export function band(tiles: readonly CaptionedTile[]): string {
  const items = tiles.map(({ meta, ...given }) =>
    element("div", { class: "zk-band-item" }, tile(given), optionalMeta(meta)),
  );
  return element("div", { class: "zk-band-wrap" }, element("div", { class: "zk-band" }, ...items));
}

function bodyOf(
  kind: string,
  { doc = "", peaks = "", members = [], poster, src, video, hover, alt }: Tile,
): string {
  // The kinds "doc", "audio" and "set" return early with a body of their own, so a poster, src or
  // video given with them isn't drawn.
  if (kind === "doc") return element("div", { class: "zk-doc" }, doc);
  if (kind === "audio") return element("div", { class: "zk-wave", "data-peaks": String(peaks) });
  // At most four members are shown: of six, the first four. Without members there is no mosaic at
  // all, not an empty one.
  if (kind === "set") {
    const pictures = members
      .slice(0, 4)
      .map((member) => element("img", { src: member, alt: "", loading: "lazy" }));
    return pictures.length > 0 ? element("div", { class: "zk-mosaic" }, ...pictures) : "";
  }
  // A poster goes before src, so src is shown only where there is no poster.
  const shown = poster ?? src;
  const picture = { src: shown, alt: escaped(alt), loading: "lazy", decoding: "async" };
  // With preload "none" the browser is asked to load nothing before playback, so the picture is
  // what shows until then. Only an explicit false turns hovering off; leaving it out counts as
  // yes.
  const moving = {
    src: video,
    muted: true,
    loop: true,
    playsinline: true,
    preload: "none",
    "data-hover": hover !== false,
  };
  return (shown ? element("img", picture) : "") + (video ? element("video", moving) : "");
}

/**
 * The icon is the one given, or that of the kind, or "image" as the last resort.
 */
function emptyTile(kind: string, { icon: name, title = "", text }: NonNullable<Tile["empty"]>): string {
  return element(
    "div",
    { class: "zk-tile-empty" },
    icon(name ?? kindIcons[kind] ?? "image"),
    element("b", {}, title),
    text ? element("span", {}, text) : "",
  );
}

function tagOf(kind: string, tag: Tile["tag"]): string {
  // Only a missing tag lets a video show its length, which starts at 0 here. False and an empty
  // string both pass the ?? and end with no tag.
  const shown = tag ?? (kind === "video" && videoTag(0));
  return shown ? element("span", { class: "zk-onmedia zk-tile-tag" }, shown) : "";
}
