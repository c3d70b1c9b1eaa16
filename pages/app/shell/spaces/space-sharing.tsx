import { type ReactNode, type RefObject, useCallback, useState } from "react";
import type { Space } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { useSpaces } from "~/pages/conversation/live/data/spaces.ts";
import { ShareSpaceContext } from "~/pages/conversation/screens/share-space-context.ts";
import { SpaceDialogs } from "./space-dialogs.tsx";

interface SpaceSharingProps {
  readonly workspaceId: string;
  /** Takes focus when the Space is gone. */
  readonly home: RefObject<HTMLElement | null>;
  readonly children: ReactNode;
}

/** Lets the page show who is in a Space. */
export function SpaceSharing({ workspaceId, home, children }: SpaceSharingProps) {
  const [chosen, setChosen] = useState<Space>();
  const [isOpen, setOpen] = useState(false);
  const spaces = useSpaces(workspaceId);
  const share = useCallback((space: Space) => {
    setChosen(space);
    setOpen(true);
  }, []);
  return (
    <ShareSpaceContext value={share}>
      {children}
      {chosen && (
        <SpaceDialogs
          key={chosen.id}
          workspaceId={workspaceId}
          space={spaces.list.find(({ id }) => id === chosen.id) ?? chosen}
          shown={isOpen ? "people" : undefined}
          onClose={() => setOpen(false)}
          home={home}
        />
      )}
    </ShareSpaceContext>
  );
}
