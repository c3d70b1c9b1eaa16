import { useRef, useState } from "react";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { useNetworkReturn } from "~/pages/api/use-network-return.ts";
import { consumeHandedLink, holdHandedLink } from "~/pages/base/pending-links.ts";
import { loadDocument } from "~/pages/base/use-entrance.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { useSwitching } from "~/pages/base/use-switching.ts";
import { toOtherOrganization, useLeaving } from "~/pages/ui/use-leaving.tsx";

interface Place {
  readonly workspace: string;
  readonly href: string;
}

/** Opens the app anew in another organization. Whatever is to be opened meanwhile takes the first place's turn. */
export function useReopening(link: string, onStay: () => void) {
  const leaving = useLeaving(toOtherOrganization, onStay);
  const { retry, isPending, error, question } = leaving;
  const switchTo = useSwitching(leaving);
  const [begun, setBegun] = useState<string>();
  const shown = useLatest(link);
  const goal = useRef<Place & { readonly link: string }>(undefined);
  const failure = error && begun === link ? { error, retry } : undefined;
  useNetworkReturn(() => failure?.retry());

  const select = async () => {
    let selected: string | undefined;
    while (goal.current && goal.current.workspace !== selected) {
      selected = goal.current.workspace;
      const workspaceId = selected;
      await workspaceClient.selectWorkspace({ workspaceId });
    }
  };
  const load = () => {
    const place = goal.current!;
    consumeHandedLink(place.link);
    holdHandedLink();
    // A link that nobody could say more about yet is opened by the new document.
    const isLatest = shown.current === place.link;
    const address = isLatest ? place.href : `/open?${new URLSearchParams({ link: shown.current })}`;
    return loadDocument(address, "replace");
  };
  return {
    /** The service may have switched by now, so that only a new document opens the right place. */
    isBegun: isPending || begun === link,
    failure,
    question,
    openAt: ({ workspace, href }: Place) => {
      goal.current = { workspace, href, link };
      setBegun(link);
      if (!isPending)
        switchTo((session) => session.activeWorkspaceId === goal.current?.workspace, select, load);
    },
  };
}
