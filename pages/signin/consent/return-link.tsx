import type { ReactNode } from "react";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { isReturnAddress } from "./return-address.ts";

/** Back to the program that asked, where its address can be followed. */
export function ReturnLink({ href, children }: { readonly href: string; readonly children: ReactNode }) {
  if (!isReturnAddress(href)) return null;
  return (
    <a href={href} className={buttonVariants({ variant: "secondary", size: "lg", className: "w-full" })}>
      {children}
    </a>
  );
}
