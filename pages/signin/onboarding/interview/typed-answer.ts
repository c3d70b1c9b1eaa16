import { useUserId } from "~/pages/base/people.ts";
import { useDraft } from "~/pages/threads/data/drafts.ts";

/** What the person is writing in answer to the open question, which is asked anew after a reload. */
export function useTypedAnswer() {
  return useDraft(`onboarding.${useUserId()}.answer`);
}
