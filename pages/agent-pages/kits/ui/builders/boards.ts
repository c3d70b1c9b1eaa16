import { aspectNumber, aspectStyle } from "../aspects.ts";
import { attributes, escaped } from "../elements.ts";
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

interface StripGroup {
  readonly label: string;
  readonly items: readonly {
    readonly id: string;
    readonly aspect?: string;
    readonly state?: string;
    readonly label?: string;
    readonly poster?: string;
    readonly duration?: number;
  }[];
}

const wide = "16:9";

/** One output of a run, before and while it is made, and when it is there. */
export function boardItem(given: BoardItem): string {
  const { id = "", kind = "image", aspect = wide, src, now = false, ground, label = "", when = "" } = given;
  const state = src ? undefined : now ? "loading" : "empty";
  const beneath = src
    ? ""
    : ground
      ? `<img class="zk-ground"${attributes({ src: ground })} alt="">`
      : `<span class="zk-board-icon">${icon(kindIcons[kind] ?? "image")}</span>`;
  const status =
    now && !src
      ? '<span class="zk-tile-status"><span class="zk-state" data-state="working"></span></span>'
      : "";
  const shown = { kind, aspect, tag: false, ...(src && { src }), ...(state && { state }) } as const;
  const picture = tileWith(shown, beneath + status);
  const live = now ? given.words : undefined;
  const words = `<span class="zk-words">${phraseMarkup(live || when, Boolean(live))}</span>`;
  const look = attributes({
    style: `--arn:${(aspectNumber(aspect) ?? 1).toFixed(4)}`,
    "data-now": now,
    "data-id": id,
  });
  return `<div class="zk-board-item"${look}>${picture}<p class="zk-meta"><span>${label}</span><span data-when="${escaped(when)}">${words}</span></p></div>`;
}

export function board(rows: readonly (readonly BoardItem[])[]): string {
  const shown = rows.map((items) => {
    const sum = items.reduce((before, { aspect = wide }) => before + (aspectNumber(aspect) ?? 1), 0);
    const style = `--sum:${sum.toFixed(3)};--n:${items.length}`;
    return `<div class="zk-board-row" style="${style}">${items.map(boardItem).join("")}</div>`;
  });
  return `<div class="zk-board">${shown.join("")}</div>`;
}

/** The groups of a filmstrip; the page puts them into a `zk-strip`. */
export function strip(groups: readonly StripGroup[], current?: string): string {
  return groups
    .map(({ label, items }) => {
      const row = items.map(({ id, aspect = wide, state, label: name, poster = "", duration }) => {
        const look = attributes({
          "data-id": id,
          "data-aspect": aspect,
          style: aspectStyle(aspect),
          "data-state": state,
          "aria-current": id === current && "true",
          "aria-label": escaped(name ?? id),
        });
        const time = duration ? `<span class="zk-onmedia">${clockTime(duration)}</span>` : "";
        return `<button type="button" class="zk-strip-item"${look}><img${attributes({ src: poster })} alt="" loading="lazy">${time}</button>`;
      });
      return `<div class="zk-strip-group"><span class="zk-strip-label">${label}</span><div class="zk-strip-row">${row.join("")}</div></div>`;
    })
    .join("");
}
