/*
 * Turns the workspace id of an address into the service's active workspace before any page that
 * manages it renders. The id is first looked up in the person's list; a match is then selected on
 * the service, and only success puts the workspace into the context that the hook reads. Loading,
 * failure and an unknown id each render something else in place of the page.
 */
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { Link, Navigate } from "@tanstack/react-router";
import { createContext, type ReactNode, useContext, useEffect } from "react";
import type { Workspace } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { workspacesQuery } from "~/pages/api/queries.ts";
import { useLeftOrganization } from "~/pages/base/left-organization.ts";
import { buttonVariants } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { PageHeading } from "~/pages/ui/page-pieces.tsx";
import { FirstQueryError } from "~/pages/ui/query-state.tsx";
import { SettingsLoading } from "./settings-loading.tsx";

const WorkspaceContext = createContext<Workspace | undefined>(undefined);

/** The workspace that the page around it manages. */
export function useSettingsWorkspace(): Workspace {
  const workspace = useContext(WorkspaceContext);
  if (!workspace) throw new Error("Settings require an active workspace");
  return workspace;
}

interface Props {
  readonly workspaceId: string;
  readonly children: ReactNode;
}

/** Makes the workspace of an address the active one before it renders what manages it. */
export function WorkspaceScope({ workspaceId, children }: Props) {
  const { left } = useLeftOrganization();
  const list = useQuery(workspacesQuery);
  const workspace = list.data?.workspaces.find(({ id }) => id === workspaceId);
  // Comes before the lookup's outcome is shown, so whoever has left is led away rather than told
  // that the organization is unavailable.
  if (left) return <Navigate to="/workspaces" replace />;
  if (list.isPending) return <SettingsLoading />;
  if (!list.data) return FirstQueryError(list);
  if (!workspace)
    return (
      <>
        <PageHeading
          title="Organization unavailable"
          description="This organization may have been deleted, or you may no longer have access."
        />
        <Link to="/workspaces" className={buttonVariants()}>
          Choose an organization
        </Link>
      </>
    );
  // The key gives each workspace a mutation of its own. Without it, the success for one workspace
  // would let the page of the next render before that one was selected.
  return (
    <Selected key={workspace.id} workspace={workspace}>
      {children}
    </Selected>
  );
}

interface SelectedProps {
  readonly workspace: Workspace;
  readonly children: ReactNode;
}

function Selected({ workspace, children }: SelectedProps) {
  const queries = useQueryClient();
  const { mutate, isSuccess, error } = useMutation({
    // A second mount asks for the same workspace, which changes nothing.
    mutationFn: (workspaceId: string) => workspaceClient.selectWorkspace({ workspaceId }),
    // What was fetched under the former workspace may no longer hold, so everything is marked
    // stale. The promise isn't returned, as the mutation would otherwise stay pending until the
    // refetches ended.
    onSuccess: () => void queries.invalidateQueries(),
  });
  useEffect(() => mutate(workspace.id), [mutate, workspace.id]);
  if (isSuccess) return <WorkspaceContext value={workspace}>{children}</WorkspaceContext>;
  // Covers the first render too, when the effect hasn't yet started the mutation and it is neither
  // pending nor failed.
  if (!error) return <SettingsLoading />;
  // A new call resets the mutation, so the error gives way to the loading state while the retry
  // runs.
  return <ErrorNotice variant="page" error={error} retry={() => mutate(workspace.id)} />;
}
