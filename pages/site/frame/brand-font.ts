import { useEffect } from "react";
import { assetUrl } from "~/pages/base/assets.ts";

let face: FontFace | undefined;

/** The display font starts to load with the page, not with the first text that is set in it. */
export function useBrandFont(): void {
  useEffect(() => {
    // Only here, since pages are also written where there are no fonts.
    const brand = (face ??= new FontFace("Vezeve", `url("${assetUrl("Vezeve-Variable.woff2")}")`, {
      weight: "100 900",
      display: "swap",
    }));
    document.fonts.add(brand);
    // Without it, the next family of the stack shows.
    void brand.load().catch(() => document.fonts.delete(brand));
  }, []);
}
