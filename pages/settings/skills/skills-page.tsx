/*
 * Lays out the skills page: a heading with the ways to make a skill, the details and import
 * dialogs, and the library of cards. Which skill is open lives in the URL rather than in state, so
 * a card, an import and a closing dialog all work by changing the search parameters. Whether the
 * import dialog is open is local state.
 */
import { getRouteApi } from "@tanstack/react-router";
import { useState } from "react";
import { skillMentionText } from "~/pages/base/mentions.ts";
import { Button } from "~/pages/ui/button.tsx";
import { AddIcon } from "~/pages/ui/icons.tsx";
import { Menu, MenuContent, MenuItem, MenuTrigger } from "~/pages/ui/menu.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { useSettingsWorkspace, WorkspaceScope } from "../scope/workspace-scope.tsx";
import { useDraftInChat } from "./draft-in-chat.ts";
import { ImportSkillDialog } from "./import/import-skill-dialog.tsx";
import { SkillDetailsDialog } from "./skill-details-dialog.tsx";
import { SkillsLibrary } from "./skills-library.tsx";
import { useShowSkill } from "./use-show-skill.ts";

const route = getRouteApi("/settings/workspaces/$workspaceId/skills");

/** What the workspace's chats have learnt to do. */
export function SkillsPage() {
  // The id is also the key of the scope below. Going to another workspace therefore mounts the
  // content anew, and an import dialog left open doesn't carry over.
  const { workspaceId } = route.useParams();
  return (
    <WorkspaceScope key={workspaceId} workspaceId={workspaceId}>
      <SkillsPageContent />
    </WorkspaceScope>
  );
}

/**
 * Has to render inside the scope, which is where it takes the workspace from.
 */
function SkillsPageContent() {
  const workspace = useSettingsWorkspace();
  // Both are absent while no details are open.
  const { skill, place } = route.useSearch();
  // Closing the details passes an empty search, which drops skill and place together. A finished
  // import opens the new skill under "own". Neither moves a person who has left the page by then.
  const show = useShowSkill(workspace.id);
  const [isImporting, setImporting] = useState(false);
  const draftInChat = useDraftInChat(workspace.id);
  return (
    <>
      <PageHeading
        title="Skills"
        description="Skills teach Zumo how to do a kind of work."
        actions={
          <Menu>
            <MenuTrigger
              render={
                <Button size="sm">
                  <AddIcon />
                  New skill
                </Button>
              }
            />
            <MenuContent>
              <MenuItem
                onClick={() => draftInChat(`${skillMentionText("skill-builder")}Help me make a skill that `)}
              >
                Create with Zumo
              </MenuItem>
              <MenuItem onClick={() => setImporting(true)}>Import…</MenuItem>
            </MenuContent>
          </Menu>
        }
      />
      <SkillDetailsDialog
        workspace={workspace}
        skill={skill}
        placeKey={place}
        onClose={() => void show(() => ({}))}
      />
      <ImportSkillDialog
        workspace={workspace}
        open={isImporting}
        onOpenChange={setImporting}
        onLanded={(name) => void show(() => ({ skill: name, place: "own" }))}
      />
      <SkillsLibrary workspace={workspace} />
    </>
  );
}
