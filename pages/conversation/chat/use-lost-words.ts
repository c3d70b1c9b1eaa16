import { useEffect } from "react";
import { answerDrafts } from "~/pages/agent-work/asks/questions/answer-drafts.ts";
import { chatDraftKey } from "~/pages/threads/data/drafts.ts";
import { useSpaces } from "~/pages/threads/data/spaces.ts";
import { keepUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import { useFindLost } from "~/pages/threads/sending/lost-space-drafts.ts";
import { untranscribed } from "../composer/dictation/untranscribed.ts";

/** Whoever is no longer in a Space keeps what they had begun to answer there, and what they said and has no words yet. */
export function useLostWords(workspaceId: string): void {
  const findLost = useFindLost(workspaceId, useSpaces(workspaceId));
  useEffect(() => {
    if (!findLost) return undefined;
    const ownKey = chatDraftKey(workspaceId);
    const look = (): void => {
      const begun = answerDrafts.entries().filter(([, { draftKey = "" }]) => findLost(draftKey));
      // In one step: each change has this look again.
      if (begun.length > 0) answerDrafts.change(...begun.map(([id]) => [id, undefined] as const));
      // From there, they go the way of all that was written in the Space.
      for (const [, { typed, draftKey = "" }] of begun.toReversed())
        keepUnsent(draftKey, { type: "putBefore", text: typed.trim() });
      for (const [key, { recording, failure }] of untranscribed.entries()) {
        // What waits for its words may still get them, and a chat keeps one recording at a time.
        if (!findLost(key) || !failure || untranscribed.get(ownKey)) continue;
        untranscribed.change([key, undefined], [ownKey, { recording, failure }]);
      }
    };
    look();
    const stops = [answerDrafts, untranscribed].map(({ onChange }) => onChange(look));
    return () => {
      for (const stop of stops) stop();
    };
  }, [workspaceId, findLost]);
}
