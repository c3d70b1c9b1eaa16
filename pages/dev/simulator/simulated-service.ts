/*
 * Builds a transport that answers a page's calls in memory for one scene. Services with something
 * to show are registered on one shared router, their given answers laid over empty ones; a call to
 * another service gets a small router of its own with empty answers. Conversations, files, billing
 * and the wallet come from their own modules, while people, spaces and the workspace are derived
 * here from the samples. Streams send their few messages and stay open until the caller leaves.
 */
import { create, type DescService } from "@bufbuild/protobuf";
import {
  createRouterTransport,
  type HandlerContext,
  type ServiceImpl,
  type Transport,
} from "@connectrpc/connect";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { BillingService } from "~/packages/api/gen/zumo/billing/v1/billing_pb.ts";
import { WalletService } from "~/packages/api/gen/zumo/billing/v1/wallet_pb.ts";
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

/**
 * The first organization and workspace stand for the whole studio; spaces of other workspaces are
 * filtered out below.
 */
const [organization] = sampleOrganizations;
const [workspace] = sampleWorkspaces;

/** Answers a page that shows a scene: what is said there, around it the sample studio, and nothing else happens. */
export function simulatedService(scene: Scene): Transport {
  // In a member's scene the viewer is the third sample person, with the first beside them;
  // otherwise the viewer is the first of up to four. The viewer leads the list of people in both
  // cases.
  const [me, ...others] = scene.isMember ? [samplePeople[2], samplePeople[0]] : samplePeople.slice(0, 4);
  const people = [me!, ...others];
  // Goes by the sample's membership, not by the scene, and serves the lists of members and people;
  // the viewer's own role in the organization comes from scene.isMember.
  const isAdmin = (id: string) =>
    organization.members.some(({ personId, role }) => personId === id && role === "admin");
  // The index counts after the filter, so ids run space-0, space-1 without gaps. The spaces share
  // one repository, and their members appear in the order of samplePeople, not of memberIds.
  const spaces = sampleSpaces
    .filter(({ workspaceId }) => workspaceId === workspace.id)
    .map((space, index): Space =>
      create(SpaceSchema, {
        id: `space-${index}`,
        name: space.name,
        purpose: space.purpose,
        repositoryId: simulatedRepositories.space,
        createdBy: space.memberIds[0]!,
        members: samplePeople
          .filter(({ id }) => space.memberIds.includes(id))
          .map(({ id, name, email }) => ({ userId: id, name, email })),
      }),
    );

  // Filled while the router below is built, and read later by answering to choose between that
  // router and an empty one.
  const played = new Set<DescService>();
  const router = createRouterTransport(({ service }) => {
    // The order of the spread matters: the given answers replace the empty ones, and methods
    // without one still reply instead of failing as unimplemented.
    const play = <Service extends DescService>(one: Service, answers: Partial<ServiceImpl<Service>>) => {
      played.add(one);
      service(one, { ...emptyAnswers(one), ...answers });
    };
    // Ids and names here must agree with those of the organization and workspace answers, so they
    // are taken from the same two samples.
    play(AuthService, {
      getSession: () => ({
        user: me!,
        activeOrganizationId: organization.id,
        activeWorkspaceId: workspace.id,
        memberLimit: organization.memberLimit,
      }),
    });
    play(OrganizationService, {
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
    // The repository ids given here come back in file calls, where simulatedFiles picks the files
    // by them.
    play(WorkspaceService, {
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
    play(SessionService, simulatedConversations(scene));
    play(SpaceService, { listSpaces: () => ({ spaces }) });
    // A scene that says nothing about storage counts as not full, so uploads are refused as
    // unavailable rather than for lack of space.
    play(FileService, simulatedFiles(scene.isStorageFull ?? false));
    play(RepositoryService, {
      // Echoes the reference it was asked for, so an id that isn't among the simulated ones gets
      // an answer too.
      getRepository: ({ repository }) => ({ repository: { ref: repository!, role: RepositoryRole.MANAGER } }),
      // Gives one entry per simulated repository, placed in whichever workspace was asked for; the
      // library's carries a label and the others none.
      listRepositories: ({ workspaceId }) => ({
        repositories: Object.entries(simulatedRepositories).map(([place, repoId]) => ({
          ref: { workspaceId, repoId },
          role: RepositoryRole.MANAGER,
          labels: place === "library" ? ["library"] : [],
        })),
      }),
      issueRetryScope: () => ({ retryScope: "simulated" }),
    });
    play(VersionService, {
      listBranches: () => ({
        branches: [{ branchId: "main", name: "main", headRevisionId: "head" }],
        defaultBranchId: "main",
      }),
    });
    // One message tells the page that it has caught up; after it the stream stays silent but open.
    play(EventService, { watchRepository: (_, { signal }) => saying([{ caughtUpSeq: 1n }], signal) });
    play(BillingService, simulatedBilling(scene));
    play(WalletService, simulatedWallet(scene));
    play(NotificationService, {
      watchInbox: (_, { signal }) => saying([{ nextChange: 1n }], signal),
    });
    play(AppUpdateService, { watchAppUpdate: (_, { signal }) => saying([{ update: {} }], signal) });
    // Sends one blank record per stream, so a page that waits for a first message gets it. The Mac
    // with its scenarios has a transport of its own.
    play(LocalComputerService, {
      watchLocalComputer: (_, { signal }) => saying([{ computer: {} }], signal),
      watchLocalComputerSetup: (_, { signal }) => saying([{ setup: {} }], signal),
    });
  });
  // Services need not be listed in advance: one that wasn't played gets a router made on the spot
  // from its descriptor. It is made anew for each call, which works because empty answers hold no
  // state.
  const answering = (one: DescService): Transport =>
    played.has(one) ? router : createRouterTransport(({ service }) => service(one, emptyAnswers(one)));
  return {
    // The method's descriptor names its service as parent, which decides who answers.
    unary: (method, ...call) => answering(method.parent).unary(method, ...call),
    stream: (method, ...call) => answering(method.parent).stream(method, ...call),
  };
}

/** Every call of a service has an answer, with nothing in it; streams say nothing. */
function emptyAnswers<Service extends DescService>(service: Service): Partial<ServiceImpl<Service>> {
  // Keyed by localName, the name under which Connect looks up an implementation's methods. Methods
  // of another kind than unary get a stream without messages.
  const answers = service.methods.map((method) => [
    method.localName,
    method.methodKind === "unary"
      ? () => ({})
      : (_: unknown, { signal }: HandlerContext) => saying([], signal),
  ]);
  // fromEntries loses the link between method names and their types, hence the cast.
  return Object.fromEntries(answers) as Partial<ServiceImpl<Service>>;
}

/** A stream that says so much and then stays open. */
async function* saying<Message>(messages: readonly Message[], signal: AbortSignal): AsyncGenerator<Message> {
  yield* messages;
  // Returning would close the stream, so the generator waits here after its last message. The
  // abort resolves the promise instead of rejecting it, and the generator then ends normally.
  await new Promise((resolve) => signal.addEventListener("abort", resolve, { once: true }));
}
