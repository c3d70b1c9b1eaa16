/*
 * Shows one skill in a dialog and picks the view by where the skill lives. A built-in skill and
 * one in a reachable repository each get their own details; all else falls to a view that says why
 * the skill can't be shown. One scroller ref is made here and handed down, so that the dialog can
 * put the focus on the part that scrolls.
 */
import { type RefObject, useRef } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { useClosingValue } from "~/pages/ui/closing-value.ts";
import { Dialog } from "~/pages/ui/dialog.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Skeleton, SkeletonText } from "~/pages/ui/skeleton.tsx";
import { BuiltInSkillDetails } from "./built-in-skill-details.tsx";
import { SkillDetailsFrame } from "./skill-details-frame.tsx";
import { type SkillPlaces, useSkillPlaces } from "./skill-places.ts";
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
  const places = useSkillPlaces(workspace);
  const name = useClosingValue(skill);
  // A skill without a place gets the key "zumo", which leads to the built-in view. Without a skill
  // there is no key at all.
  const shownKey = useClosingValue(skill && (placeKey ?? "zumo"));
  // Undefined while the places are still loading, and for a Space that is no longer listed. A
  // place with an empty repository id is treated the same way below.
  const place = places.places.find(({ key }) => key === shownKey);
  // The empty name only satisfies the type, as nothing is rendered while the name is undefined.
  const shared = { name: name ?? "", scroller };
  // Opening goes by the prop itself, while the content goes by the values from `useClosingValue`.
  return (
    <Dialog size="details" open={skill !== undefined} onOpenChange={onClose} initialFocus={scroller}>
      {name === undefined ? undefined : shownKey === "zumo" ? (
        <BuiltInSkillDetails {...shared} workspace={workspace} />
      ) : place?.repositoryId ? (
        <WorkspaceSkillDetails {...shared} workspace={workspace} place={place} onClose={onClose} />
      ) : (
        <UnreachedSkill {...shared} places={places} isOwn={shownKey === "own"} />
      )}
    </Dialog>
  );
}

interface UnreachedSkillProps {
  readonly name: string;
  readonly scroller: RefObject<HTMLDivElement | null>;
  readonly places: SkillPlaces;
  readonly isOwn: boolean;
}

/** A skill whose place isn't known yet, couldn't be loaded, or is gone. */
function UnreachedSkill({ name, scroller, places, isOwn }: UnreachedSkillProps) {
  // Failures come before `pending`, which covers the own files and the Spaces together, so a known
  // failure isn't hidden behind the other's loading. Each kind of place heeds just its own
  // failure: an own skill passes over failed Spaces. Only when nothing failed and nothing is
  // pending is the skill called gone.
  const { pending, spacesFailed, retrySpaces, ownFailure } = places;
  return (
    <SkillDetailsFrame name={name} scroller={scroller}>
      {isOwn && ownFailure ? (
        <ErrorNotice variant="banner" {...ownFailure} />
      ) : !isOwn && spacesFailed ? (
        <ErrorNotice variant="banner" retry={retrySpaces}>
          Couldn’t load your Spaces.
        </ErrorNotice>
      ) : pending ? (
        <Skeleton label={`Opening ${name}`}>
          <SkeletonText lines={6} />
        </Skeleton>
      ) : (
        <p className="text-sm">This skill is no longer here.</p>
      )}
    </SkillDetailsFrame>
  );
}
