import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { getMainBranch, type RepositorySource } from "../branches.ts";

/** The first sample person's own files in a running service, through the pages' clients. */
export async function openFiles(origin: string): Promise<RepositorySource> {
  connectPage(origin, await signIn(origin));
  const workspaceId = sampleWorkspaces[0].id;
  const { workspaces } = await workspaceClient.listWorkspaces({});
  const repoId = workspaces.find(({ id }) => id === workspaceId)!.personalRepositoryId;
  const repository = { workspaceId, repoId };
  return { repository, branchId: (await getMainBranch(repository)).branchId };
}
