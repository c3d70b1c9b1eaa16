import { drawnText } from "./drawn-text.ts";

/** A text as it was written, line by line. */
export function PlainText({ children }: { readonly children: string }) {
  return <p className="wrap-anywhere whitespace-pre-wrap">{drawnText(children)}</p>;
}
