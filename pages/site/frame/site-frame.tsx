/*
 * Wraps public pages in the "hub" root class, loads the brand font and turns on
 * ButtonGroupContext. The column fills the window's height, so flex children can stretch.
 */
import type { ReactNode } from "react";
import { ButtonGroupContext } from "~/pages/ui/button.tsx";
import { BrandFontPreload } from "./brand-font.tsx";
import "./site.css";

/** The public pages' own look, around everything they show. */
export function SiteFrame({ children }: { readonly children: ReactNode }) {
  return (
    <div className="hub min-w-0">
      <BrandFontPreload />
      <ButtonGroupContext value>
        <div className="flex min-h-svh flex-col">{children}</div>
      </ButtonGroupContext>
    </div>
  );
}
