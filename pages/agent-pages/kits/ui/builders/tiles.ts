import { aspectStyle } from "../aspects.ts";
import { attributes, escaped } from "../elements.ts";
import type { Facts } from "../facts.ts";
import { clockTime } from "../formats.ts";
import { icon } from "../icons.ts";
import { kindIcons } from "../kinds.ts";
import { optionalMeta } from "./facts.ts";

export interface Tile {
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
  const element = as === "button" ? "button" : "figure";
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
  const parts = [
    bodyOf(kind, given),
    inside,
    state === "empty" && empty ? emptyTile(kind, empty) : "",
    tagOf(kind, given.tag),
    given.corner ? `<span class="zk-tile-corner">${given.corner}</span>` : "",
    given.actions ? `<span class="zk-tile-actions">${given.actions}</span>` : "",
  ];
  return `<${element}${look}${attrs && ` ${attrs}`}>${parts.join("")}</${element}>`;
}

/** How long a video is, for the corner of its tile. */
export function videoTag(seconds: number): string {
  return `${icon("play", 12, "zk-fill")}${clockTime(seconds)}`;
}

export function grid(tiles: readonly CaptionedTile[], { cols }: { readonly cols?: number } = {}): string {
  const figures = tiles.map(({ label, meta, ...given }) => {
    const caption = label ? `<figcaption class="zk-option-label">${label}</figcaption>` : "";
    return `<figure>${tile(given)}${caption}${optionalMeta(meta)}</figure>`;
  });
  return `<div class="zk-grid"${attributes({ "data-cols": cols })}>${figures.join("")}</div>`;
}

/** Tiles of mixed shapes in one row of one height. */
export function band(tiles: readonly CaptionedTile[]): string {
  const items = tiles.map(
    ({ meta, ...given }) => `<div class="zk-band-item">${tile(given)}${optionalMeta(meta)}</div>`,
  );
  return `<div class="zk-band-wrap"><div class="zk-band">${items.join("")}</div></div>`;
}

function bodyOf(
  kind: string,
  { doc = "", peaks = "", members = [], poster, src, video, hover, alt }: Tile,
): string {
  if (kind === "doc") return `<div class="zk-doc">${doc}</div>`;
  if (kind === "audio") return `<div class="zk-wave"${attributes({ "data-peaks": String(peaks) })}></div>`;
  if (kind === "set") {
    const pictures = members
      .slice(0, 4)
      .map((member) => `<img${attributes({ src: member })} alt="" loading="lazy">`);
    return pictures.length > 0 ? `<div class="zk-mosaic">${pictures.join("")}</div>` : "";
  }
  const shown = poster ?? src;
  const picture = attributes({ src: shown, alt: escaped(alt), loading: "lazy", decoding: "async" });
  const moving = attributes({
    src: video,
    muted: true,
    loop: true,
    playsinline: true,
    preload: "none",
    "data-hover": hover !== false,
  });
  return `${shown ? `<img${picture}>` : ""}${video ? `<video${moving}></video>` : ""}`;
}

function emptyTile(kind: string, { icon: name, title = "", text }: NonNullable<Tile["empty"]>): string {
  const words = text ? `<span>${text}</span>` : "";
  return `<div class="zk-tile-empty">${icon(name ?? kindIcons[kind] ?? "image")}<b>${title}</b>${words}</div>`;
}

function tagOf(kind: string, tag: Tile["tag"]): string {
  const shown = tag ?? (kind === "video" && videoTag(0));
  return shown ? `<span class="zk-onmedia zk-tile-tag">${shown}</span>` : "";
}
