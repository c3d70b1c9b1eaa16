import type { ReactNode } from "react";
import { buttonVariants } from "~/pages/ui/button.tsx";

/** Back to the program that asked. */
export function ReturnLink({ href, children }: { readonly href: string; readonly children: ReactNode }) {
  return (
    <a href={href} className={buttonVariants({ variant: "secondary", size: "lg", className: "w-full" })}>
      {children}
    </a>
  );
}
