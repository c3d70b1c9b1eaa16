/*
 * Shows the details of one skill in a workspace, with the dialogs to rename and delete it. The
 * data comes from one hook, and what may be done follows from it: the menu and the button depend
 * on canEdit and on whether the skill still exists. The name comes from the parent, so a rename is
 * followed by changing the URL rather than any state here. Deleting refreshes the library's
 * listing before it counts as done.
 */
import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useState } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { movedPath } from "~/pages/repositories/moved-paths.ts";
import { baseName } from "~/pages/repositories/path-names.ts";
import { isSkillFolderPath } from "~/pages/repositories/skill-paths.ts";
import { useFilesMoved } from "~/pages/repositories/use-files-moved.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { RenameSkillDialog } from "./rename-skill-dialog.tsx";
import { SkillBadge } from "./skill-badge.tsx";
import { SkillDetailsFrame } from "./skill-details-frame.tsx";
import { SkillDetails } from "./skill-details.tsx";
import { SkillMenu } from "./skill-menu.tsx";
import { type SkillPlace, skillPlaceLine } from "./skill-places.ts";
import { skillLibraryQuery } from "./skill-queries.ts";
import { TrySkillButton } from "./try-skill-button.tsx";
import { useOpenSkillFile } from "./use-open-skill-file.ts";
import { useShowSkill } from "./use-show-skill.ts";
import { useSkill } from "./use-skill.ts";

interface WorkspaceSkillDetailsProps {
  readonly workspace: Workspace;
  readonly name: string;
  readonly place: SkillPlace;
  readonly scroller: RefObject<HTMLDivElement | null>;
  readonly onClose: () => void;
}

/** A skill that people made, where it lives. */
export function WorkspaceSkillDetails(props: WorkspaceSkillDetailsProps) {
  const { workspace, name, place, scroller, onClose } = props;
  const skill = useSkill(workspace.id, place.repositoryId, `/Skills/${name}`);
  const { name: botName } = useBotIdentity();
  const queries = useQueryClient();
  // One value for both dialogs, so they can't be open together; undefined means neither is.
  const [asking, setAsking] = useState<"rename" | "delete">();
  const { source, path, canEdit } = skill;
  const openSkillFile = useOpenSkillFile(workspace);
  const open = () => openSkillFile(place, name);
  const show = useShowSkill(workspace.id);
  // Whoever renames it meanwhile: what is asked and done here goes on being about this skill.
  useFilesMoved((moves, movedIn) => {
    // Moves in other repositories are ignored, since the same path there is another skill.
    const next = movedIn === place.repositoryId ? movedPath(path, moves) : undefined;
    // If "/Skills/takes" becomes "/Skills/cuts", the URL's skill turns into "cuts" while its place
    // stays. The history entry is replaced, so that going back doesn't lead to a name that no
    // longer exists. A folder moved to where it is no skill isn't followed.
    if (next && isSkillFolderPath(next)) void show((before) => ({ ...before, skill: baseName(next) }), true);
  });
  // The dialog's button waits for the source, so the check here mostly serves the types. The order
  // counts: refreshing before the deletion could fetch a listing that still has the skill. If the
  // deletion throws, the listing is left as it was.
  const remove = async () => {
    if (!source) return;
    await deleteEntry(source, path);
    await queries.invalidateQueries({
      queryKey: skillLibraryQuery(workspace.id, place.repositoryId).queryKey,
    });
  };
  return (
    <SkillDetailsFrame
      name={name}
      tag={<SkillBadge skill={skill} />}
      where={skillPlaceLine(place, botName)}
      more={
        !skill.isGone && (
          <SkillMenu
            name={name}
            see={{ label: "Open", onClick: open }}
            {...(canEdit && {
              // Without canEdit the spread adds nothing, and the menu receives neither handler.
              onRename: () => setAsking("rename"),
              onDelete: () => setAsking("delete"),
            })}
          />
        )
      }
      scroller={scroller}
      actions={<TrySkillButton skill={skill} canEdit={canEdit} />}
    >
      <SkillDetails skill={skill} canEdit={canEdit} onOpenFile={open} />
      <RenameSkillDialog skill={skill} open={asking === "rename"} onClose={() => setAsking(undefined)} />
      <ConfirmDialog
        open={asking === "delete"}
        onOpenChange={() => setAsking(undefined)}
        onDone={onClose}
        title={`Delete ${name}?`}
        description={`${whoStops(place, workspace)} It stays in Recently deleted for 7 days, where it can be restored.`}
        action="Delete"
        ready={source !== undefined}
        onConfirm={remove}
      />
    </SkillDetailsFrame>
  );
}

/**
 * Says whom a deletion affects, which depends on the place: the person, a Space's members or the
 * whole workspace. A new kind of place fails the type check until it has a sentence here.
 */
function whoStops({ kind, title }: SkillPlace, workspace: Workspace): string {
  switch (kind) {
    case "own":
      return "Your chats stop using it.";
    case "space":
      return `Everyone in ${title} stops using it.`;
    case "shared":
      return `Every chat in ${workspace.name} stops using it.`;
    default:
      return kind satisfies never;
  }
}
