import { PlainText } from "~/pages/ui/plain-text.tsx";

/** What stays readable of a row that can't be drawn. */
export function PlainRow({ text }: { readonly text: string | undefined }) {
  return <PlainText>{text || "This part of the chat can’t be shown."}</PlainText>;
}
