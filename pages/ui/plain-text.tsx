import { cn } from "./class-names.ts";
import { longTextClass } from "./long-text-class.ts";

/** A text as it was written, line by line. */
export function PlainText({ children }: { readonly children: string }) {
  return <p className={cn("wrap-anywhere whitespace-pre-wrap", longTextClass(children))}>{children}</p>;
}
