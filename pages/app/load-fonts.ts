import { assetUrl } from "~/pages/base/assets.ts";

/** The interface's own font comes from the asset host; until it is there, the next family of the stack shows. */
export function loadFonts(): void {
  const inter = new FontFace("Inter", `url("${assetUrl("inter.woff2")}")`, {
    weight: "100 900",
    display: "swap",
  });
  document.fonts.add(inter);
  void inter.load().catch(() => document.fonts.delete(inter));
}
