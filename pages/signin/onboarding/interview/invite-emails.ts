import { isEmail } from "~/pages/threads/data/space-people.ts";

/** The addresses in a text, each once. The person's own, in lower case, is not among them. */
export function parseInviteEmails(text: string, own = ""): readonly string[] {
  const pieces = text.toLowerCase().split(/[\s,;]+/);
  return [...new Set(pieces.filter((piece) => piece !== own && isEmail(piece)))];
}
