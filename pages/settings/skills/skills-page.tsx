import { getRouteApi } from "@tanstack/react-router";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { useSettingsWorkspace, WorkspaceScope } from "../scope/workspace-scope.tsx";
import { SkillsLibrary } from "./skills-library.tsx";

const route = getRouteApi("/settings/workspaces/$workspaceId/skills");

/** What the workspace's chats have learnt to do. */
export function SkillsPage() {
  const { workspaceId } = route.useParams();
  return (
    <WorkspaceScope key={workspaceId} workspaceId={workspaceId}>
      <SkillsPageContent />
    </WorkspaceScope>
  );
}

function SkillsPageContent() {
  const workspace = useSettingsWorkspace();
  return (
    <>
      <PageHeading title="Skills" description="Skills teach Zumo how to do a kind of work." />
      <SkillsLibrary workspace={workspace} />
    </>
  );
}
