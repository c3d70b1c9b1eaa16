import { attributes, escaped } from "../elements.ts";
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

export function stepRow(given: Step): string {
  const { id, n = "", title, detail = "", state = "queued", end = "", thumbs = [], wide = true } = given;
  const pictures = thumbs.map((src) => thumb(src, { "data-wide": wide })).join("");
  const look = attributes({ "data-state": state });
  const mark = `<span class="zk-num">${n}</span><span class="zk-state"${look}></span>`;
  const words = `<span class="zk-words">${phraseMarkup(detail)}</span>`;
  const text = `<span class="zk-step-title">${title}</span><span class="zk-step-detail">${words}</span>`;
  const price = `<span class="zk-thumbs">${pictures}</span><span class="zk-step-price">${end}</span>`;
  return [
    `<li class="zk-step"${attributes({ "data-step": id })}${look}>`,
    `<span class="zk-step-mark">${mark}</span>`,
    `<span class="zk-step-text">${text}</span>`,
    `<span class="zk-step-end">${price}</span></li>`,
  ].join("");
}

export function priceList({ items, total, totalLabel = "Total" }: PriceList): string {
  const sum = total ?? items.reduce((before, { usd }) => before + usd, 0);
  return `<div class="zk-pricelist"><div class="zk-list">${items.map(priceRow).join("")}</div><div class="zk-pricelist-total"><span>${totalLabel}</span>${meta([`${items.length} items`])}<b data-slot="total">${money(sum)}</b></div></div>`;
}

function priceRow({ id, label, sub, usd, thumb: src, checkbox, checked = false, href }: PriceItem): string {
  const detail = [sub, href && storeAddress(href)].filter(Boolean).join(" · ");
  const look = attributes({
    "data-two-line": detail !== "",
    ...(checkbox && { role: "checkbox", "aria-checked": String(checked), tabindex: 0, "data-value": id }),
  });
  const box = checkbox ? '<span class="zk-check"></span>' : "";
  const picture = src ? thumb(src, { "data-size": 32 }) : "";
  return `<div class="zk-row"${look}>${box}${picture}<span class="zk-row-label">${label}${detail && `<small>${detail}</small>`}</span><span class="zk-row-value">${money(usd)}</span></div>`;
}

/** Nothing pressed in a page leads out of it, so where a thing is sold is there to be read, not to be pressed. */
function storeAddress(href: string): string {
  const url = URL.parse(href);
  if (!url || !/^https?:$/.test(url.protocol)) return "";
  return escaped(`${url.host.replace(/^www\./, "")}${url.pathname.replace(/\/$/, "")}${url.search}`);
}

export function versionRows(versions: readonly Version[], current?: string | number): string {
  return versions
    .map(({ v, poster, label = "", when = "" }) => {
      const look = attributes({ "data-value": v, "aria-current": String(v) === String(current) && "true" });
      const picture = thumb(poster, { "data-size": 32, "data-wide": true });
      return `<button type="button" class="zk-row"${look}>${picture}<span class="zk-row-label">v${v}<small>${label}</small></span><span class="zk-row-value">${when}</span></button>`;
    })
    .join("");
}

export function versionList(versions: readonly Version[], current?: string | number): string {
  return `<div class="zk-list zk-versions">${versionRows(versions, current)}</div>`;
}

function thumb(src: string | undefined, look: Parameters<typeof attributes>[0]): string {
  const picture = src ? `<img${attributes({ src })} alt="" loading="lazy">` : "";
  return `<span class="zk-thumb"${attributes(look)}>${picture}</span>`;
}
