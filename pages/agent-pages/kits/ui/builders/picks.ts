import { attributes } from "../elements.ts";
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
  const picture = tile({ kind, aspect, tag, ...(poster && { poster }), ...(video && { video }) });
  const name = label ? `<span class="zk-option-label">${label}</span>` : "";
  const facts = optionalMeta(meta?.map(asOptional));
  const look = attributes({ "data-value": id, "aria-pressed": String(selected) });
  return `<button type="button" class="zk-option"${look}>${picture}${name}${facts}</button>`;
}

export function pickGrid(
  options: readonly Option[],
  selected: Selected = null,
  { cols, max = 1 }: Grid = {},
): string {
  const ids = new Set([selected ?? []].flat());
  const look = attributes({ style: cols && `--cols:${cols}`, "data-max": max > 1 && max });
  const shown = options.map((one) => option({ ...one, selected: ids.has(one.id) }));
  return `<div class="zk-pick-grid"${look}>${shown.join("")}</div>`;
}

/** A question with its options and the button that answers it. */
export function pick({ q, options, selected = null, primary = "Use this one", ...shape }: Question): string {
  return `<div class="zk-pick" data-variant="pick"><p class="zk-approval-q">${q}</p>${pickGrid(options, selected, shape)}<div class="zk-actions"><button type="button" class="zk-btn zk-primary" data-act="pick">${primary}</button></div></div>`;
}

/** The first fact that a narrow option goes without. */
function asOptional(fact: Facts[number]): Facts[number] {
  return fact === "Recommended" ? ({ t: fact, p: 3 } satisfies Fact) : fact;
}
