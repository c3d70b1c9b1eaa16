import { useEffect, useRef } from "react";
import { useHasSpaces } from "~/pages/base/organization-flags.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { chatDraftKey, onDraftChange, spacesWithDrafts } from "../data/drafts.ts";
import type { SpaceList } from "../data/spaces.ts";
import { keepUnsent, readUnsent } from "./kept-unsent.ts";

/** What tells where the words from a Space have gone, by the ids of the Space and of its files. */
const told = new Map<string, readonly string[]>();

/** Whoever is no longer in a Space goes on in their own chat with what they were writing there. */
export function useLostSpaceDrafts(workspaceId: string, { list, pending, failed }: SpaceList): void {
  // Without Spaces the list is empty too, and says nothing about who is in them.
  const isKnown = useHasSpaces() && !pending && !failed;
  const names = useRef(new Map<string, string>());
  useEffect(() => {
    if (!isKnown) return undefined;
    for (const { id, name, repositoryId } of list) {
      names.current.set(id, name);
      // The person has been added again.
      for (const lost of [id, repositoryId]) {
        for (const notice of told.get(lost) ?? []) toast.close(notice);
        told.delete(lost);
      }
    }
    void import("~/pages/repositories/lost-edits.ts").then(({ carryLostEdits }) =>
      carryLostEdits(workspaceId, list, tell),
    );
    const carry = (): void => {
      for (const spaceId of spacesWithDrafts(workspaceId)) {
        const draftKey = chatDraftKey(workspaceId, spaceId);
        const { text, quotes } = readUnsent(draftKey);
        if (list.some(({ id }) => id === spaceId) || !(text.trim() || quotes.length)) continue;
        keepUnsent(draftKey, { type: "moved" });
        keepUnsent(chatDraftKey(workspaceId), { type: "kept", text, quotes });
        tell(
          spaceId,
          names.current.get(spaceId) ?? "a Space that you were writing in",
          "What you were writing there is in your own chat now.",
        );
      }
    };
    // Words can come back to a Space after it has gone: a message that wasn't sent, or what the disk still had.
    const stop = onDraftChange(carry);
    carry();
    return stop;
  }, [workspaceId, list, isKnown]);
}

function tell(lostId: string, name: string, detail: string): void {
  const notice = toast(`You’re no longer in ${name}`, { detail, stays: true });
  told.set(lostId, [...(told.get(lostId) ?? []), notice]);
}
