import { addToAnswer } from "~/pages/agent-work/asks/questions/answer-drafts.ts";
import { parseAppLink } from "~/pages/base/app-links.ts";
import { setDraft, taskDraftKey, withParagraph } from "~/pages/conversation/live/data/drafts.ts";

/** Puts what somebody wrote on a notification, and never arrived, where they would have written it in the app. */
export function keepReply(link: string, reply: string): void {
  const parsed = parseAppLink(link);
  const { workspace = "", chat = "", question } = parsed && "place" in parsed ? parsed.place : {};
  if (question) addToAnswer(question, reply);
  else setDraft(taskDraftKey(workspace, chat), (draft) => withParagraph(draft, reply));
}
