/*
 * Builds the markup of lists in rows: steps of a plan, prices with their total, and versions. Each
 * function turns its data into a string and keeps nothing. A price list draws its rows with
 * priceRow and a version list with versionRows, while thumb makes the small pictures in all three
 * kinds of row. Attributes such as data-step, data-value and data-slot let a row or the total be
 * found again once it is in the page.
 */
import { element, escaped } from "../elements.ts";
import { money } from "../formats.ts";
import { phraseMarkup } from "../words.ts";
import { meta } from "./facts.ts";

interface Step {
  readonly id: string;
  readonly n?: number | string;
  readonly title: string;
  readonly detail?: string;
  readonly state?: string;
  readonly end?: string;
  readonly thumbs?: readonly string[];
  readonly wide?: boolean;
}

interface PriceItem {
  readonly id?: string;
  readonly label: string;
  readonly sub?: string;
  readonly usd: number;
  readonly thumb?: string;
  readonly checkbox?: boolean;
  readonly checked?: boolean;
  readonly href?: string;
}

interface PriceList {
  readonly items: readonly PriceItem[];
  readonly total?: number;
  readonly totalLabel?: string;
}

interface Version {
  readonly v: string | number;
  readonly poster?: string;
  readonly label?: string;
  readonly when?: string;
}

/**
 * The state is written on the row and again on the mark inside it, so both start out the same.
 * Code that changes one later has to keep the other in step.
 */
export function stepRow(given: Step): string {
  const { id, n = "", title, detail = "", state = "queued", end = "", thumbs = [], wide = true } = given;
  const words = element("span", { class: "zk-words" }, phraseMarkup(detail));
  return element(
    "li",
    { class: "zk-step", "data-step": id, "data-state": state },
    element(
      "span",
      { class: "zk-step-mark" },
      element("span", { class: "zk-num" }, `${n}`),
      element("span", { class: "zk-state", "data-state": state }),
    ),
    element(
      "span",
      { class: "zk-step-text" },
      element("span", { class: "zk-step-title" }, title),
      element("span", { class: "zk-step-detail" }, words),
    ),
    element(
      "span",
      { class: "zk-step-end" },
      element("span", { class: "zk-thumbs" }, ...thumbs.map((src) => thumb(src, { "data-wide": wide }))),
      element("span", { class: "zk-step-price" }, end),
    ),
  );
}

export function priceList({ items, total, totalLabel = "Total" }: PriceList): string {
  // A given total wins, even 0. Otherwise all prices are added up, those of unchecked rows too: 2
  // and 3.5 give 5.5.
  const sum = total ?? items.reduce((before, { usd }) => before + usd, 0);
  return element(
    "div",
    { class: "zk-pricelist" },
    element("div", { class: "zk-list" }, ...items.map(priceRow)),
    element(
      "div",
      { class: "zk-pricelist-total" },
      element("span", {}, totalLabel),
      meta([`${items.length} items`]),
      element("b", { "data-slot": "total" }, money(sum)),
    ),
  );
}

/**
 * With checkbox, the row gets its role, its checked state, a place in the tab order and its id as
 * data-value, all together. Without it the id isn't written at all.
 */
function priceRow({ id, label, sub, usd, thumb: src, checkbox, checked = false, href }: PriceItem): string {
  // Empty parts are dropped before joining, so the dot stands only between two real texts. If
  // neither is left, detail is "" and the row counts as one line.
  const detail = [sub, href && storeAddress(href)].filter(Boolean).join(" · ");
  return element(
    "div",
    {
      class: "zk-row",
      "data-two-line": detail !== "",
      ...(checkbox && { role: "checkbox", "aria-checked": String(checked), tabindex: 0, "data-value": id }),
    },
    checkbox ? element("span", { class: "zk-check" }) : "",
    src ? thumb(src, { "data-size": 32 }) : "",
    element("span", { class: "zk-row-label" }, label, detail && element("small", {}, detail)),
    element("span", { class: "zk-row-value" }, money(usd)),
  );
}

/** Nothing pressed in a page leads out of it, so where a thing is sold is there to be read, not to be pressed. */
function storeAddress(href: string): string {
  // URL.parse returns null for text that isn't a full address, where the constructor would throw.
  // Such text, and any scheme but http and https, gives an empty string, which the row then leaves
  // out.
  const url = URL.parse(href);
  if (!url || !/^https?:$/.test(url.protocol)) return "";
  return escaped(`${url.host.replace(/^www\./, "")}${url.pathname.replace(/\/$/, "")}${url.search}`);
}

/**
 * Returns the rows without a list around them; versionList adds that. Versions are compared as
 * text, so a current of "3" marks the version 3.
 */
export function versionRows(versions: readonly Version[], current?: string | number): string {
  return versions
    .map(({ v, poster, label = "", when = "" }) =>
      element(
        "button",
        {
          type: "button",
          class: "zk-row",
          "data-value": v,
          "aria-current": String(v) === String(current) && "true",
        },
        thumb(poster, { "data-size": 32, "data-wide": true }),
        element("span", { class: "zk-row-label" }, `v${v}`, element("small", {}, label)),
        element("span", { class: "zk-row-value" }, when),
      ),
    )
    .join("");
}

export function versionList(versions: readonly Version[], current?: string | number): string {
  return element("div", { class: "zk-list zk-versions" }, versionRows(versions, current));
}

/**
 * The span is drawn even without a picture, so a version without a poster still has its thumb. A
 * price row without one doesn't call this at all.
 */
function thumb(src: string | undefined, look: Parameters<typeof element>[1]): string {
  const picture = src ? element("img", { src, alt: "", loading: "lazy" }) : "";
  return element("span", { class: "zk-thumb", ...look }, picture);
}
