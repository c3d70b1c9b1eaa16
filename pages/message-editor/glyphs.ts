import { toneOfName } from "~/pages/base/tone-of-name.ts";

/** Icons that React has drawn, out of sight, for the editor to copy into its text. */
export type Glyphs = Element | null;

export function cloneGlyph(glyphs: Glyphs, name: string): Node | undefined {
  return glyphs?.querySelector(`[data-glyph="${CSS.escape(name)}"] > svg`)?.cloneNode(true);
}

export function appIconGlyph(glyphs: Glyphs, appId: string): Node {
  const drawn = glyphs?.querySelector(`[data-glyph="app:${CSS.escape(appId)}"] > .app-icon`);
  if (drawn) return drawn.cloneNode(true);
  const icon = document.createElement("span");
  icon.className = "app-icon";
  icon.dataset["tone"] = String(toneOfName(appId));
  const glyph = cloneGlyph(glyphs, "app");
  if (glyph) icon.append(glyph);
  return icon;
}
