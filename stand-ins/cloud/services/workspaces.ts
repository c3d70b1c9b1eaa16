/*
 * Lists the workspaces and people that a caller may see, remembers which workspace a sign-in has
 * open, and changes the look of a workspace's agent. Membership and the admin role are kept on the
 * organization, not on the workspace, so membersOf looks them up there for both listings. A
 * workspace only takes people away, through its excluded list. Edits go into the shared state in
 * place, and cloud.changed follows them.
 */
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { longestName } from "~/packages/agreed/limits.ts";
import { WorkspaceRole, type WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { adminOf, signedInOrKey, workspaceMemberOf, workspacesOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { repositoryOf } from "../files/repositories.ts";
import { refusal } from "../refusal.ts";

export function workspaceService(cloud: Cloud): ServiceImpl<typeof WorkspaceService> {
  const { state } = cloud;
  // An organization that isn't found gives an empty list, so callers needn't check for it.
  const membersOf = (organizationId: string) =>
    state.organizations.find((one) => one.id === organizationId)?.members ?? [];
  return {
    listWorkspaces(_, context) {
      const { person, keyFor } = signedInOrKey(cloud, context);
      // With a key, only workspaces of the organization in keyFor stay. Without one,
      // organizationId is compared with itself and nothing is dropped.
      const workspaces = workspacesOf(cloud, person.id).filter(
        ({ organizationId }) => (keyFor ?? organizationId) === organizationId,
      );
      return {
        workspaces: workspaces.map((workspace) => ({
          id: workspace.id,
          organizationId: workspace.organizationId,
          name: workspace.name,
          role: membersOf(workspace.organizationId).some(
            (one) => one.personId === person.id && one.role === "admin",
          )
            ? WorkspaceRole.ADMIN
            : WorkspaceRole.MEMBER,
          agentName: workspace.agentName,
          agentAvatar: workspace.agentAvatar,
          agentColor: workspace.agentColor,
          libraryRepositoryId: repositoryOf(cloud, workspace.id, "library")?.id,
          personalRepositoryId: repositoryOf(cloud, workspace.id, "personal", person.id)?.id,
        })),
      };
    },

    selectWorkspace({ workspaceId }, context) {
      const { signIn, workspace } = workspaceMemberOf(cloud, context, workspaceId);
      // The choice is kept on the sign-in, not on the person, so another sign-in of the same
      // person keeps its own. Both ids are set together to stay in step.
      signIn.workspaceId = workspace.id;
      signIn.organizationId = workspace.organizationId;
      cloud.changed();
      return {};
    },

    listPeople({ workspaceId }, context) {
      const { workspace } = workspaceMemberOf(cloud, context, workspaceId);
      return {
        people: membersOf(workspace.organizationId)
          .filter((member) => !workspace.excluded.includes(member.personId))
          .map((member) => {
            // The organization's own name and picture for a member win. As || is used, an empty
            // string falls back to the account's too. A member without an account record is still
            // listed, with no email.
            const person = state.people.find((one) => one.id === member.personId);
            return {
              userId: member.personId,
              name: member.name || person?.name,
              email: person?.email,
              imageId: member.imageId || person?.imageId,
              organizationAdmin: member.role === "admin",
            };
          }),
      };
    },

    updateWorkspaceAgent({ workspaceId, agentName, agentAvatar, agentColor }, context) {
      const { workspace } = workspaceMemberOf(cloud, context, workspaceId);
      // Being in the workspace isn't enough to change its agent; this asks for an admin of its
      // organization.
      adminOf(cloud, context, workspace.organizationId);
      const name = agentName.trim();
      if (name.length > longestName) throw refusal(Code.InvalidArgument, "This name is too long.");
      // Only the "custom" look needs a colour, as a hash and six hex digits: "#8560c9" passes,
      // "#85c" doesn't.
      if (agentAvatar === "custom" && !/^#[0-9a-f]{6}$/i.test(agentColor))
        throw refusal(Code.InvalidArgument, "Choose a colour for this look.");
      // An empty name, or one of spaces only, keeps the stored name, and an empty avatar keeps the
      // stored avatar.
      workspace.agentName = name || workspace.agentName;
      workspace.agentAvatar = agentAvatar || workspace.agentAvatar;
      workspace.agentColor = agentAvatar === "custom" ? agentColor : "";
      cloud.changed("workspaces");
      return {};
    },
  };
}
