import { useEffect } from "react";
import { assetUrl } from "~/pages/base/assets.ts";

const face = new FontFace("Vezeve", `url("${assetUrl("Vezeve-Variable.woff2")}")`, {
  weight: "100 900",
  display: "swap",
});

/** The display font starts to load with the page, not with the first text that is set in it. */
export function useBrandFont(): void {
  useEffect(() => {
    document.fonts.add(face);
    // Without it, the next family of the stack shows.
    void face.load().catch(() => document.fonts.delete(face));
  }, []);
}
