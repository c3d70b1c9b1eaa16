import { type EditorState, TextSelection } from "prosemirror-state";
import type { EditorView } from "prosemirror-view";
import type { MentionLink } from "~/pages/base/mentions.ts";
import { mentionNode, messageSchema } from "./message-document.ts";

/** The "@" or "/" that the person is completing, with what follows it up to the caret. */
export interface MentionTrigger {
  readonly char: "@" | "/";
  readonly query: string;
  /** Positions in the document: before the character, and the caret. */
  readonly from: number;
  readonly to: number;
}

/** Stands for a mention or a line break in the text before the caret. */
const objectCharacter = "\uFFFC";
const lookBack = 42;
const triggerPattern = /(^|[\s\uFFFC])([@/])([^\s@/\uFFFC]{0,40})$/u;

export function mentionTrigger({ selection }: EditorState): MentionTrigger | undefined {
  const { $from, empty, from: to } = selection;
  if (!empty || !$from.parent.isTextblock) return undefined;
  const start = Math.max(0, $from.parentOffset - lookBack);
  const before = $from.parent.textBetween(start, $from.parentOffset, undefined, objectCharacter);
  const match = triggerPattern.exec(before);
  // The match begins where the text was cut off. Before that there may be a letter, as in an e-mail address.
  if (!match || (match.index === 0 && !match[1] && start > 0)) return undefined;
  const query = match[3]!;
  return { char: match[2] as MentionTrigger["char"], query, from: to - query.length - 1, to };
}

/** Puts a mention and a space in place of a range, and goes on behind them. */
export function insertMention(
  view: EditorView,
  { from, to }: { readonly from: number; readonly to: number },
  mention: MentionLink,
): void {
  const change = view.state.tr.replaceWith(from, to, [mentionNode(mention), messageSchema.text(" ")]);
  change.setSelection(TextSelection.create(change.doc, from + 2));
  view.dispatch(change.scrollIntoView());
  view.focus();
}
