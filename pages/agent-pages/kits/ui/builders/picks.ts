/*
 * Builds the markup for choosing among pictures. A question wraps a grid and an answer button, the
 * grid works out which ids are selected, and each option is a button around a tile. The choice is
 * written into the markup as aria-pressed and data-value, with the limit in data-max; nothing here
 * listens for clicks.
 */
import { element } from "../elements.ts";
import type { Fact, Facts } from "../facts.ts";
import { optionalMeta } from "./facts.ts";
import { tile } from "./tiles.ts";

interface Option {
  readonly id: string;
  readonly kind?: string;
  readonly poster?: string;
  readonly video?: string;
  readonly aspect?: string;
  readonly tag?: string | false;
  readonly label?: string;
  readonly meta?: Facts;
  readonly selected?: boolean;
}

type Selected = string | readonly string[] | null;

interface Grid {
  readonly cols?: number;
  /** The most that may be picked. */
  readonly max?: number;
}

interface Question extends Grid {
  readonly q: string;
  readonly options: readonly Option[];
  readonly selected?: Selected;
  readonly primary?: string;
}

export function option(given: Option): string {
  const {
    id,
    kind = "video",
    poster,
    video,
    aspect = "16:9",
    tag = false,
    label,
    meta,
    selected = false,
  } = given;
  // An empty poster or video is left out like a missing one. The tag is false unless given, so a
  // video option doesn't show the tag of its kind.
  const picture = tile({ kind, aspect, tag, ...(poster && { poster }), ...(video && { video }) });
  return element(
    "button",
    { type: "button", class: "zk-option", "data-value": id, "aria-pressed": String(selected) },
    picture,
    label ? element("span", { class: "zk-option-label" }, label) : "",
    optionalMeta(meta?.map(asOptional)),
  );
}

export function pickGrid(
  options: readonly Option[],
  selected: Selected = null,
  { cols, max = 1 }: Grid = {},
): string {
  // Brings the three forms of a selection into one set: null gives none, "a" gives one id, and a
  // list gives each of its ids.
  const ids = new Set([selected ?? []].flat());
  // The set overrides whatever an option says of itself in selected. A limit of 1 isn't written,
  // so data-max is there only where several may be picked.
  return element(
    "div",
    { class: "zk-pick-grid", style: cols && `--cols:${cols}`, "data-max": max > 1 && max },
    ...options.map((one) => option({ ...one, selected: ids.has(one.id) })),
  );
}

/** A question with its options and the button that answers it. */
export function pick({ q, options, selected = null, primary = "Use this one", ...shape }: Question): string {
  // What is left of the question in shape, the columns and the limit, goes on to the grid.
  const answer = { type: "button", class: "zk-btn zk-primary", "data-act": "pick" };
  return element(
    "div",
    { class: "zk-pick", "data-variant": "pick" },
    element("p", { class: "zk-approval-q" }, q),
    pickGrid(options, selected, shape),
    element("div", { class: "zk-actions" }, element("button", answer, primary)),
  );
}

/** The first fact that a narrow option goes without. */
function asOptional(fact: Facts[number]): Facts[number] {
  // Only this exact text is changed; other texts, and facts given as objects, pass as they are.
  return fact === "Recommended" ? ({ t: fact, p: 3 } satisfies Fact) : fact;
}
