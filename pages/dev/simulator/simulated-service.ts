import { create } from "@bufbuild/protobuf";
import { createRouterTransport, type Transport } from "@connectrpc/connect";
import { AnalyticsService } from "~/packages/api/gen/zumo/analytics/v1/analytics_pb.ts";
import { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { ContextService } from "~/packages/api/gen/zumo/context/v1/context_pb.ts";
import { AppUpdateService } from "~/packages/api/gen/zumo/desktop/v1/app_update_pb.ts";
import { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { NotificationService } from "~/packages/api/gen/zumo/notification/v1/notification_pb.ts";
import {
  ApprovalMode,
  CommandInternet,
  OrganizationRole,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { type Space, SpaceSchema, SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { UserService } from "~/packages/api/gen/zumo/user/v1/user_pb.ts";
import { WorkspaceRole, WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import {
  EventService,
  FileService,
  RepositoryRole,
  RepositoryService,
  VersionService,
} from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { sampleSpaces } from "~/packages/samples/spaces.ts";
import { sampleOrganizations, samplePeople, sampleWorkspaces } from "~/packages/samples/studio.ts";
import type { Scene } from "./scene.ts";
import { simulatedBilling, simulatedWallet } from "./simulated-billing.ts";
import { simulatedConversations } from "./simulated-conversations.ts";
import { simulatedFiles, simulatedRepositories } from "./simulated-files.ts";

const [organization] = sampleOrganizations;
const [workspace] = sampleWorkspaces;

/** Answers a page that shows a scene: what is said there, around it the sample studio, and nothing else happens. */
export function simulatedService(scene: Scene): Transport {
  const [me, ...others] = scene.isMember ? [samplePeople[2], samplePeople[0]] : samplePeople.slice(0, 4);
  const people = [me!, ...others];
  const isAdmin = (id: string) =>
    organization.members.some(({ personId, role }) => personId === id && role === "admin");
  const spaces = sampleSpaces
    .filter(({ workspaceId }) => workspaceId === workspace.id)
    .map((space, index): Space =>
      create(SpaceSchema, {
        id: `space-${index}`,
        name: space.name,
        purpose: space.purpose,
        repositoryId: simulatedRepositories.library,
        createdBy: space.memberIds[0]!,
        members: samplePeople
          .filter(({ id }) => space.memberIds.includes(id))
          .map(({ id, name, email }) => ({ userId: id, name, email })),
      }),
    );

  return createRouterTransport(({ service }) => {
    service(AuthService, {
      getSession: () => ({
        user: me!,
        activeOrganizationId: organization.id,
        activeWorkspaceId: workspace.id,
        memberLimit: organization.memberLimit,
      }),
    });
    service(OrganizationService, {
      listOrganizations: () => ({
        organizations: [
          {
            id: organization.id,
            name: organization.name,
            slug: organization.slug,
            role: scene.isMember ? OrganizationRole.MEMBER : OrganizationRole.ADMIN,
            publicApi: true,
            connections: true,
            spaces: true,
            commandInternet: CommandInternet.COMMON,
            approvalMode: ApprovalMode.AUTO,
            profile: { name: me!.name },
          },
        ],
      }),
      listMembers: () => ({
        memberLimit: organization.memberLimit,
        members: people.map(({ id, name, email }) => ({
          userId: id,
          name,
          email,
          role: isAdmin(id) ? OrganizationRole.ADMIN : OrganizationRole.MEMBER,
        })),
      }),
      getStorageUsage: () => ({ organization: { usedBytes: 6_400_000_000n, limitBytes: 100_000_000_000n } }),
    });
    service(WorkspaceService, {
      listWorkspaces: () => ({
        workspaces: [
          {
            id: workspace.id,
            organizationId: organization.id,
            name: workspace.name,
            role: scene.isMember ? WorkspaceRole.MEMBER : WorkspaceRole.ADMIN,
            agentName: workspace.agentName,
            agentAvatar: workspace.agentAvatar,
            libraryRepositoryId: simulatedRepositories.library,
            personalRepositoryId: simulatedRepositories.personal,
          },
        ],
      }),
      listPeople: () => ({
        people: people.map(({ id, name, email }) => ({
          userId: id,
          name,
          email,
          organizationAdmin: isAdmin(id),
        })),
      }),
    });
    service(SessionService, simulatedConversations(scene));
    service(SpaceService, { listSpaces: () => ({ spaces }) });
    service(FileService, simulatedFiles(scene.isStorageFull ?? false));
    service(RepositoryService, {
      getRepository: ({ repository }) => ({ repository: { ref: repository!, role: RepositoryRole.MANAGER } }),
      listRepositories: ({ workspaceId }) => ({
        repositories: Object.entries(simulatedRepositories).map(([place, repoId]) => ({
          ref: { workspaceId, repoId },
          role: RepositoryRole.MANAGER,
          labels: place === "library" ? ["library"] : [],
        })),
      }),
      issueRetryScope: () => ({ retryScope: "simulated" }),
    });
    service(VersionService, {
      listBranches: () => ({
        branches: [{ branchId: "main", name: "main", headRevisionId: "head" }],
        defaultBranchId: "main",
      }),
      listHistory: () => ({}),
      listDeleted: () => ({}),
      getConflicts: () => ({}),
    });
    service(EventService, { watchRepository: (_, { signal }) => once({ caughtUpSeq: 1n }, signal) });
    service(ContextService, {
      listSkills: () => ({}),
      listMemoryChanges: () => ({ changes: [] }),
      searchRepositoryFiles: () => ({}),
    });
    service(ComputerService, { listComputers: () => ({}) });
    service(ConnectionService, { listProviders: () => ({}) });
    service(AppService, { listApps: () => ({}) });
    service(UserService, { listLooks: () => ({}) });
    service(BillingService, simulatedBilling(scene));
    service(WalletService, simulatedWallet(scene));
    service(NotificationService, {
      listNotifications: () => ({}),
      watchInbox: (_, { signal }) => once({ nextChange: 1n }, signal),
      markSeen: () => ({}),
      markRead: () => ({}),
    });
    service(AnalyticsService, { track: () => ({}) });
    service(AppUpdateService, { watchAppUpdate: (_, { signal }) => once({ update: {} }, signal) });
    service(LocalComputerService, {
      watchLocalComputer: (_, { signal }) => once({ computer: {} }, signal),
      watchLocalComputerSetup: (_, { signal }) => once({ setup: {} }, signal),
    });
  });
}

/** A stream that says one thing and then stays open. */
async function* once<Message>(message: Message, signal: AbortSignal): AsyncGenerator<Message> {
  yield message;
  await new Promise((resolve) => signal.addEventListener("abort", resolve, { once: true }));
}
