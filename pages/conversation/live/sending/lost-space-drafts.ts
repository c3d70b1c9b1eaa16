import { useEffect, useRef } from "react";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { chatDraftKey, onDraftChange, readDraft, setDraft, spacesWithDrafts } from "../data/drafts.ts";
import type { SpaceList } from "../data/spaces.ts";
import { keepText } from "./composer-texts.ts";

/** Whoever is no longer in a Space goes on in their own chat with what they were writing there. */
export function useLostSpaceDrafts(workspaceId: string, { list, pending, failed }: SpaceList): void {
  // Without Spaces the list is empty too, and says nothing about who is in them.
  const isKnown = useHasSpaces() && !pending && !failed;
  const names = useRef(new Map<string, string>());
  useEffect(() => {
    if (!isKnown) return undefined;
    for (const { id, name } of list) names.current.set(id, name);
    const carry = () => {
      const lost = spacesWithDrafts(workspaceId).find((spaceId) => !list.some(({ id }) => id === spaceId));
      if (lost === undefined) return;
      const draftKey = chatDraftKey(workspaceId, lost);
      const written = readDraft(draftKey);
      toast(`You’re no longer in ${names.current.get(lost) ?? "a Space that you were writing in"}`, {
        detail: "What you were writing there is in your own chat now.",
        stays: true,
      });
      // This is a change of its own, which brings the next one here.
      setDraft(draftKey, "");
      keepText(chatDraftKey(workspaceId), written);
    };
    // Words can come back to a Space after it has gone: a message that wasn't sent, or what the disk still had.
    const stop = onDraftChange(carry);
    carry();
    return stop;
  }, [workspaceId, list, isKnown]);
}
