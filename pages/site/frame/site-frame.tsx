import type { ReactNode } from "react";
import { ButtonGroupContext } from "~/pages/ui/button.tsx";
import { useBrandFont } from "./brand-font.ts";
import "./site.css";

/** The public pages' own look, around everything they show. */
export function SiteFrame({ children }: { readonly children: ReactNode }) {
  useBrandFont();
  return (
    <div className="hub min-w-0">
      <ButtonGroupContext value>
        <div className="flex min-h-svh flex-col">{children}</div>
      </ButtonGroupContext>
    </div>
  );
}
