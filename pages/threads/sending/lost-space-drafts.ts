import { useEffect, useRef } from "react";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { chatDraftKey, onDraftChange, spacesWithDrafts } from "../data/drafts.ts";
import type { SpaceList } from "../data/spaces.ts";
import { keepUnsent, readUnsent } from "./kept-unsent.ts";

/** Whoever is no longer in a Space goes on in their own chat with what they were writing there. */
export function useLostSpaceDrafts(workspaceId: string, { list, pending, failed }: SpaceList): void {
  // Without Spaces the list is empty too, and says nothing about who is in them.
  const isKnown = useHasSpaces() && !pending && !failed;
  const names = useRef(new Map<string, string>());
  useEffect(() => {
    if (!isKnown) return undefined;
    for (const { id, name } of list) names.current.set(id, name);
    void import("~/pages/repositories/lost-edits.ts").then(({ carryLostEdits }) =>
      carryLostEdits(workspaceId, list),
    );
    const carry = (): void => {
      for (const spaceId of spacesWithDrafts(workspaceId)) {
        const draftKey = chatDraftKey(workspaceId, spaceId);
        const { text, quotes } = readUnsent(draftKey);
        if (list.some(({ id }) => id === spaceId) || !(text.trim() || quotes.length)) continue;
        keepUnsent(draftKey, { type: "moved" });
        keepUnsent(chatDraftKey(workspaceId), { type: "kept", text, quotes });
        toast(`You’re no longer in ${names.current.get(spaceId) ?? "a Space that you were writing in"}`, {
          detail: "What you were writing there is in your own chat now.",
          stays: true,
        });
      }
    };
    // Words can come back to a Space after it has gone: a message that wasn't sent, or what the disk still had.
    const stop = onDraftChange(carry);
    carry();
    return stop;
  }, [workspaceId, list, isKnown]);
}
