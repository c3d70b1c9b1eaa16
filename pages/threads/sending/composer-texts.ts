import { readDraft, setDraft } from "../data/drafts.ts";
import { setQuotes, setReply, trimSentPrefix } from "./quotes.ts";

/** What a message held of the composer. */
interface Written {
  readonly draftKey: string;
  readonly typed: string;
  readonly quotes: readonly string[];
}

/** Takes what is being sent out of the composer; what was written since stays. */
export function takeOut({ draftKey, typed, quotes }: Written): void {
  setDraft(draftKey, (draft) => trimSentPrefix(draft, typed));
  setQuotes(draftKey, (all) => all.filter((quote) => !quotes.includes(quote)));
}

/** Takes out what had failed and has arrived after all, unless the person has made another word of its last one. */
export function takeOutArrived(message: Written): void {
  const isRewritten = /^\S/.test(readDraft(message.draftKey).slice(message.typed.length));
  if (!isRewritten) takeOut(message);
}

/** Gives a message that failed back, before what was written since. */
export function giveBack({ draftKey, typed, quotes }: Written): void {
  if (quotes.length) setQuotes(draftKey, (all) => [...quotes, ...all]);
  keepText(draftKey, typed);
}

export function keepText(draftKey: string, text: string): void {
  if (text) setDraft(draftKey, (draft) => (draft ? `${text}\n${draft}` : text));
}

/** Undoes that, unless the person has changed the text since. */
export function takeOutKept(draftKey: string, text: string): void {
  setDraft(draftKey, (draft) => (`${draft}\n`.startsWith(`${text}\n`) ? trimSentPrefix(draft, text) : draft));
}

export function takeOutReply(draftKey: string): void {
  setDraft(draftKey, "");
  setQuotes(draftKey, () => []);
  setReply(draftKey, "");
}

/** A message that was begun meanwhile keeps its own addressee. */
export function giveBackReply(request: Written & { readonly taskId: string }): void {
  const isFree = !readDraft(request.draftKey);
  giveBack(request);
  if (isFree) setReply(request.draftKey, request.taskId);
}
