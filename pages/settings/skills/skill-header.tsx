/*
 * Draws the head above a skill's two tabs: name, badge, place, a button to try it, and a menu. It
 * loads the skill itself from the ids and the path, but keeps no state: the chosen tab and the
 * menu's actions go back to the parent through callbacks. Changing the skill takes both a parent
 * that handles actions and a user who may edit.
 */
import type { ReactNode } from "react";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";
import { Tabs } from "~/pages/ui/tabs.tsx";
import { SkillBadge } from "./skill-badge.tsx";
import { SkillPicturePlaceholder } from "./skill-cards.tsx";
import { SkillMenu } from "./skill-menu.tsx";
import { skillPlaceLine } from "./skill-places.ts";
import { TrySkillButton } from "./try-skill-button.tsx";
import { useSkill } from "./use-skill.ts";

export type SkillTab = "details" | "files";

interface SkillHeaderProps {
  readonly workspaceId: string;
  readonly repositoryId: string;
  /** Of the skill's folder. */
  readonly path: string;
  /**
   * Held by the parent; choosing a tab only reports it through `onTab`.
   */
  readonly tab: SkillTab;
  readonly onTab: (tab: SkillTab) => void;
  /** Absent where the skill can't be changed. */
  readonly onAction?: ((action: "rename" | "move" | "delete") => void) | undefined;
  /** Whether there will be actions isn't known yet. */
  readonly settling?: boolean;
  /** Stands beside the tabs. */
  readonly children?: ReactNode;
}

/** The head of a skill, whichever side of it shows: what it does, or the folder that it is. */
export function SkillHeader(props: SkillHeaderProps) {
  const { workspaceId, repositoryId, path, tab, onTab, onAction, settling = false, children } = props;
  const skill = useSkill(workspaceId, repositoryId, path);
  const { name: botName } = useBotIdentity();
  const { name, place } = skill;
  // Undefined unless the user may edit and the parent handles actions. The menu and the try button
  // both go by this one value, so they can't disagree. With `canEdit` true but no `onAction`, for
  // example, there is no menu and the try button is told that the skill can't be edited.
  const act = skill.canEdit ? onAction : undefined;
  // Where the menu is missing but may still come, an empty square as high as a control holds its
  // place, so that the row doesn't jump. Once the role is known and `settling` is false, that
  // space is given up.
  return (
    <header className="grid shrink-0 gap-3 px-4 pt-4">
      <div className="flex flex-wrap items-center gap-3">
        <span className="size-12 shrink-0 overflow-hidden rounded-xl">
          <SkillPicturePlaceholder />
        </span>
        <div className="min-w-0 flex-1 basis-40">
          <div className="flex items-center gap-2">
            <h2 title={`/${name}`} className="truncate text-section">
              /{name}
            </h2>
            <SkillBadge skill={skill} />
          </div>
          <p className="text-meta">{skillPlaceLine(place, botName)}</p>
        </div>
        <TrySkillButton skill={skill} canEdit={act !== undefined} size="sm" className="max-sm:w-full" />
        {act ? (
          <SkillMenu
            name={name}
            onRename={() => act("rename")}
            onMove={() => act("move")}
            onDelete={() => act("delete")}
          />
        ) : (
          (settling || !skill.roleKnown) && <span aria-hidden className="size-(--control-h)" />
        )}
      </div>
      <div className="flex items-end gap-2 border-b border-line-subtle">
        <Tabs.Root value={tab} onValueChange={(next: SkillTab) => onTab(next)} className="min-w-0 flex-1">
          <Tabs.List variant="line" aria-label="Skill pages" className="border-b-0">
            <Tabs.Tab value="details">Details</Tabs.Tab>
            <Tabs.Tab value="files">Files</Tabs.Tab>
          </Tabs.List>
        </Tabs.Root>
        {children}
      </div>
    </header>
  );
}
