/*
 * Builds markup that shows colors and type: a sample card, a set of named colors and a font
 * specimen. The values travel as inline styles, mostly custom properties such as --c1 or --c, and
 * the style sheet draws with them. Dots of color come from colorDot in both places that need them,
 * and small print goes through meta.
 */
import { element, escaped, styles } from "../elements.ts";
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
  // With two colors the accent is the text color: "#fff" and "#111" make --c3 "#111". Colors after
  // the third get no property, but still a dot below.
  const [background, ink, accent = ink] = colors;
  const style = styles({
    "--c1": background,
    "--c2": ink,
    "--c3": accent,
    "--look-font": font,
    "--ar": aspect.replace(":", " / "),
    "--look-track": track,
  });
  // The role makes the whole card one picture to a screen reader, so the label has to name it.
  return element(
    "div",
    {
      class: "zk-look",
      style,
      "data-texture": texture,
      role: "img",
      "aria-label": `${escaped(name)} look`,
    },
    element(
      "div",
      { class: "zk-look-sample" },
      element("span", {}, sample),
      sub ? element("small", {}, sub) : "",
    ),
    element("div", { class: "zk-look-chips" }, ...colors.map(colorDot)),
  );
}

/**
 * The dot gets the color as given; only the printed text is in capitals.
 */
export function swatches(colors: readonly Swatch[]): string {
  const blocks = colors.map(({ hex, name, role }) =>
    element(
      "div",
      { class: "zk-swatch" },
      colorDot(hex),
      element("span", {}, name),
      meta([hex.toUpperCase(), role]),
    ),
  );
  return element("div", { class: "zk-swatches" }, ...blocks);
}

/**
 * Only css chooses the font, for both samples. The family is just printed, so it may be any
 * readable name.
 */
export function specimen({ family, css, weights, sample }: Specimen): string {
  const style = `font-family:${css}`;
  return element(
    "div",
    { class: "zk-specimen" },
    element("span", { class: "zk-specimen-aa", style }, "Aa"),
    meta([family, weights]),
    element("span", { class: "zk-specimen-line", style }, sample),
  );
}

function colorDot(color: string): string {
  return element("i", { style: `--c:${color}` });
}
