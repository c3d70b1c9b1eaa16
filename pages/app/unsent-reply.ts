import { addToAnswer } from "~/pages/agent-work/asks/questions/answer-drafts.ts";
import { parseAppLink } from "~/pages/base/app-links.ts";
import { restoredFromDisk } from "~/pages/base/kept-on-disk.ts";
import { setDraft, taskDraftKey, withParagraph } from "~/pages/threads/data/drafts.ts";

/** Puts what somebody wrote on a notification, and never arrived, where they would have written it in the app. */
export async function keepReply(link: string, reply: string): Promise<void> {
  // It would take the place of what an earlier window left there.
  await restoredFromDisk();
  const parsed = parseAppLink(link);
  const { workspace = "", chat = "", question } = parsed && "place" in parsed ? parsed.place : {};
  if (question) addToAnswer(question, reply);
  else setDraft(taskDraftKey(workspace, chat), (draft) => withParagraph(draft, reply));
}
