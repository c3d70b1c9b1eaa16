import { useRef } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { BuiltInSkillDetails } from "./built-in-skill-details.tsx";
import { useSkillPlaces } from "./skill-places.ts";
import { WorkspaceSkillDetails } from "./workspace-skill-details.tsx";

interface SkillDetailsDialogProps {
  readonly workspace: Workspace;
  /** The name of the skill to show, if any. */
  readonly skill: string | undefined;
  /** Where it lives; without a place it is a built-in one. */
  readonly placeKey: string | undefined;
  readonly onClose: () => void;
}

/** One skill at a time, over the library. */
export function SkillDetailsDialog({ workspace, skill, placeKey, onClose }: SkillDetailsDialogProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const { places, pending } = useSkillPlaces(workspace);
  const name = useClosingValue(skill);
  const shownKey = useClosingValue(skill && (placeKey ?? "zumo"));
  const place = places.find(({ key }) => key === shownKey);
  // A Space that isn't known yet must not pass for the built-in skills.
  const isKnown = place !== undefined || shownKey === "zumo" || !pending;
  const shared = { workspace, name: name ?? "", scroller };
  return (
    <Dialog size="details" open={skill !== undefined} onOpenChange={onClose} initialFocus={scroller}>
      {name !== undefined &&
        isKnown &&
        (place ? (
          <WorkspaceSkillDetails {...shared} place={place} onClose={onClose} />
        ) : (
          <BuiltInSkillDetails {...shared} />
        ))}
    </Dialog>
  );
}
