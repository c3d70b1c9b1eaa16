import { attributes, escaped, styles } from "../elements.ts";
import { meta } from "./facts.ts";

interface Look {
  readonly name: string;
  /** Background, text, and an accent if there is one. */
  readonly colors: readonly string[];
  readonly font: string;
  readonly sample: string;
  readonly sub?: string;
  readonly texture?: string;
  readonly aspect?: string;
  readonly track?: string;
}

interface Swatch {
  readonly hex: string;
  readonly name: string;
  readonly role?: string;
}

interface Specimen {
  readonly family?: string;
  /** The font family list that draws it. */
  readonly css: string;
  readonly weights?: string;
  readonly sample: string;
}

/** How something would look, before any of it is made. */
export function lookPreview(look: Look): string {
  const { name, colors, font, sample, sub, texture, aspect = "3:4", track } = look;
  const [background, ink, accent = ink] = colors;
  const style = styles({
    "--c1": background,
    "--c2": ink,
    "--c3": accent,
    "--look-font": font,
    "--ar": aspect.replace(":", " / "),
    "--look-track": track,
  });
  const small = sub ? `<small>${sub}</small>` : "";
  const dots = colors.map((color) => `<i${attributes({ style: `--c:${color}` })}></i>`).join("");
  const frame = attributes({
    style,
    "data-texture": texture,
    role: "img",
    "aria-label": `${escaped(name)} look`,
  });
  return `<div class="zk-look"${frame}><div class="zk-look-sample"><span>${sample}</span>${small}</div><div class="zk-look-chips">${dots}</div></div>`;
}

export function swatches(colors: readonly Swatch[]): string {
  const blocks = colors.map(({ hex, name, role }) => {
    const color = `<i${attributes({ style: `--c:${hex}` })}></i>`;
    return `<div class="zk-swatch">${color}<span>${name}</span>${meta([hex.toUpperCase(), role])}</div>`;
  });
  return `<div class="zk-swatches">${blocks.join("")}</div>`;
}

export function specimen({ family, css, weights, sample }: Specimen): string {
  const face = attributes({ style: `font-family:${css}` });
  return `<div class="zk-specimen"><span class="zk-specimen-aa"${face}>Aa</span>${meta([family, weights])}<span class="zk-specimen-line"${face}>${sample}</span></div>`;
}
