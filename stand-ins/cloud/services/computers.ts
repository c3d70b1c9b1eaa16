/*
 * Lists the computers of an organization and decides who may use them. Macs are records in the
 * state: enrolling creates or renews one, and its owner then shares it. Cloud computers have no
 * record; each listing derives them from the tasks that are busy at that moment, and admins switch
 * their sizes on and off. The message builders at the end turn both sorts into the same shape,
 * seen from the person who asks.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  type ComputerClassSchema,
  ComputerConnection,
  ComputerKind,
  type ComputerSchema,
  type ComputerService,
} from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { Architecture, ComputerForm, OperatingSystem } from "~/packages/api/gen/zumo/compute/v1/node_pb.ts";
import { isHigher, planOf } from "~/packages/samples/plans.ts";
import { isBusy } from "../agent/agent.ts";
import { chatOf } from "../agent/news.ts";
import type { Thread } from "../agent/thread.ts";
import { billingOf } from "../billing/ledger.ts";
import { adminOf, memberOf, signedIn, workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { isEnrolled } from "../enrolled.ts";
import { pageOf } from "../paging.ts";
import type { ComputerRecord, OrganizationRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

/** A Mac that was heard of within this time counts as connected. */
const connectedMs = 2 * 60_000;

/**
 * The order matters: listComputers gives tasks the first size that is enabled, so the smallest has
 * to come first. The dollars are the price of one hour.
 */
const sizes = [
  {
    id: "small",
    sizeName: "Small",
    plan: "starter",
    vcpuCount: 2,
    memoryGib: 8,
    gpuMemoryGib: 0,
    dollars: 0.12,
  },
  {
    id: "large",
    sizeName: "Large",
    plan: "pro",
    vcpuCount: 16,
    memoryGib: 64,
    gpuMemoryGib: 0,
    dollars: 0.9,
  },
  { id: "gpu", sizeName: "GPU", plan: "pro", vcpuCount: 8, memoryGib: 48, gpuMemoryGib: 24, dollars: 1.6 },
  {
    id: "gpu-xl",
    sizeName: "GPU XL",
    plan: "max",
    vcpuCount: 24,
    memoryGib: 180,
    gpuMemoryGib: 80,
    dollars: 4.4,
  },
] as const;

export function computerService(cloud: Cloud): ServiceImpl<typeof ComputerService> {
  const { state } = cloud;
  // Finds a Mac by its id within the workspace that the caller was checked against. A Mac of
  // another workspace, or one that isn't enrolled, is answered as not found.
  const computerIn = (workspaceId: string, computerId: string): ComputerRecord => {
    const computer = state.computers.find(
      (one) => one.id === computerId && one.workspaceId === workspaceId && isEnrolled(cloud, one),
    );
    if (!computer) throw refusal(Code.NotFound, "This computer is no longer connected.");
    return computer;
  };
  return {
    listComputers({ organizationId, pageToken }, context) {
      const { organization, person } = memberOf(cloud, context, organizationId);
      const workspaceIds = state.workspaces
        .filter((one) => one.organizationId === organizationId)
        .map((one) => one.id);
      const computers = state.computers.filter(
        (one) => workspaceIds.includes(one.workspaceId) && isEnrolled(cloud, one),
      );
      const { page, nextPageToken } = pageOf(computers, 0, pageToken, (one) => one.id);
      // Each task that is being worked on has a cloud computer, of the smallest size that is on.
      const tasks = cloud.threads
        .all()
        .filter(
          ({ job, workspaceId, view }) =>
            job && workspaceIds.includes(workspaceId) && isBusy(view.session.turn),
        );
      const classes = sizes.map((one) => classMessage(cloud, organization, one, tasks.length));
      // With "small" turned off, tasks are shown on "large". With all the sizes off this is
      // undefined, and the tasks carry no class.
      const size = classes.find(({ enabled }) => enabled);
      // Tasks and sizes belong to the first page alone. Later pages, which come with a token, hold
      // just Macs, so a client that joins the pages sees no task twice.
      return {
        computers: [
          ...(pageToken ? [] : tasks.map((task) => cloudComputerMessage(cloud, task, person.id, size))),
          ...page.map((one) => computerMessage(cloud, one, person.id)),
        ],
        classes: pageToken ? [] : classes,
        nextPageToken,
      };
    },

    setComputerClassEnabled({ organizationId, classId, enabled }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      // What is stored is the sizes that are off, so a missing list means that all are on. Taking
      // the id out before adding it keeps it from standing there twice.
      const others = organization.disabledComputers?.filter((one) => one !== classId) ?? [];
      organization.disabledComputers = enabled ? others : [...others, classId];
      cloud.changed();
      return {};
    },

    listComputerAccess({ workspaceId, computerId }, context) {
      workspaceMemberOf(cloud, context, workspaceId);
      const { ownerId, sharedWith } = computerIn(workspaceId, computerId);
      return { people: [ownerId, ...sharedWith].map((userId) => ({ userId })) };
    },

    setComputerAccess({ workspaceId, computerId, userId, allowed }, context) {
      const { person, organization } = workspaceMemberOf(cloud, context, workspaceId);
      const computer = computerIn(workspaceId, computerId);
      // Being an admin of the organization gives no right here; only the owner's id counts.
      if (computer.ownerId !== person.id)
        throw refusal(Code.PermissionDenied, "Only the owner of a Mac decides who may use it.");
      if (!organization.members.some((one) => one.personId === userId))
        throw refusal(Code.NotFound, "This person is no longer in the organization.");
      // The person is removed first in both cases, so granting access twice leaves a single entry.
      computer.sharedWith = computer.sharedWith.filter((one) => one !== userId);
      if (allowed) computer.sharedWith.push(userId);
      cloud.changed();
      return {};
    },

    // Serves a first connection as well as each later one. The digest tells copies of the app
    // apart: the same digest renews the record, while a different one needs rekey to take over.
    enrollLocalComputer({ workspaceId, computerId, name, bootstrapSha256, rekey }, context) {
      const { person } = workspaceMemberOf(cloud, context, workspaceId);
      // A SHA-256 digest has 32 bytes. It is kept as 64 hex digits, so that two digests can be
      // compared as strings.
      if (bootstrapSha256.length !== 32 || !computerId)
        throw refusal(Code.InvalidArgument, "This Mac couldn’t be recognised. Connect it again.");
      const bootstrapDigest = Buffer.from(bootstrapSha256).toString("hex");
      // Searched through all workspaces and including removed Macs, because the checks below have
      // to see those records too.
      const known = state.computers.find((one) => one.id === computerId);
      // Comes before the checks that rekey can lift, so rekey never moves a Mac from one person to
      // another.
      if (known && known.ownerId !== person.id)
        throw refusal(Code.PermissionDenied, "This Mac belongs to somebody else.");
      // A plain reconnection can't undo the removal; it takes an explicit rekey. The error code
      // lets the app tell this case from the other refusals.
      if (known?.isRemoved && !rekey)
        throw refusal(Code.FailedPrecondition, "An admin removed this Mac from its workspace.", {
          errorCode: "computer_removed",
        });
      if (known && known.bootstrapDigest !== bootstrapDigest && !rekey)
        throw refusal(Code.AlreadyExists, "Another copy of Zumo has connected this Mac since.");
      // The record is changed in place, so its owner and the people it is shared with survive a
      // reconnection, a rekey and even a removal.
      if (known) Object.assign(known, { name, bootstrapDigest, isRemoved: false, lastSeenAt: cloud.now() });
      else
        state.computers.push({
          id: computerId,
          workspaceId,
          ownerId: person.id,
          name,
          bootstrapDigest,
          isRemoved: false,
          sharedWith: [],
          lastSeenAt: cloud.now(),
        });
      cloud.changed("computers");
      return { gatewayUrl: `${cloud.origin()}/gateway` };
    },

    getToolboxHosts(_, context) {
      signedIn(cloud, context);
      // The host includes the port, if the origin has one, which the hostname alone would lose.
      return { hosts: [new URL(cloud.origin()).host] };
    },
  };
}

function computerMessage(
  cloud: Cloud,
  computer: ComputerRecord,
  personId: string,
): MessageInitShape<typeof ComputerSchema> {
  // The connection is worked out from the time last seen: after 119,999 ms a Mac is still
  // connected, at 120,000 ms it is offline. The right to execute depends on who asks, so the
  // message can't be reused for another person.
  return {
    id: computer.id,
    name: computer.name,
    kind: ComputerKind.LOCAL,
    connection:
      cloud.now() - computer.lastSeenAt < connectedMs
        ? ComputerConnection.CONNECTED
        : ComputerConnection.OFFLINE,
    operatingSystem: OperatingSystem.MACOS,
    architecture: Architecture.ARM64,
    form: ComputerForm.LAPTOP,
    ownerUserId: computer.ownerId,
    ownerName: cloud.state.people.find(({ id }) => id === computer.ownerId)?.name ?? "",
    sharedWithCount: computer.sharedWith.length,
    namespaces: [{ workspaceId: computer.workspaceId }],
    canExecute: computer.ownerId === personId || computer.sharedWith.includes(personId),
    lastSeenAt: timestampFromMs(computer.lastSeenAt),
  };
}

/**
 * The task stands in for a record: its id becomes the computer's id, and the time last seen is
 * now, since the computer is listed only while the task is busy.
 */
function cloudComputerMessage(
  cloud: Cloud,
  task: Thread,
  personId: string,
  computerClass: MessageInitShape<typeof ComputerClassSchema> | undefined,
): MessageInitShape<typeof ComputerSchema> {
  // The speaker of the chat counts as the owner and is the only one who can execute on it, as
  // cloud computers have no sharing.
  const ownerId = chatOf(cloud, task).speakerId;
  return {
    id: task.id,
    kind: ComputerKind.REMOTE,
    connection: ComputerConnection.CONNECTED,
    operatingSystem: OperatingSystem.LINUX,
    architecture: Architecture.AMD64,
    ownerUserId: ownerId,
    ownerName: cloud.state.people.find(({ id }) => id === ownerId)?.name ?? "",
    namespaces: [{ workspaceId: task.workspaceId }],
    canExecute: ownerId === personId,
    lastSeenAt: timestampFromMs(cloud.now()),
    computerClass,
  };
}

function classMessage(
  cloud: Cloud,
  organization: OrganizationRecord,
  { id, sizeName, plan, dollars, gpuMemoryGib, vcpuCount, memoryGib }: (typeof sizes)[number],
  running: number,
): MessageInitShape<typeof ComputerClassSchema> {
  const current = billingOf(cloud, organization.id).plan;
  const { cpuComputers, gpuComputers } = planOf(current);
  // Sizes ask for "max" in general, which is compared as "max-130". On "starter", the large size
  // is missing and names "pro" as the required plan; once the plan is high enough, requiredPlan is
  // empty.
  const isMissing = isHigher(plan === "max" ? "max-130" : plan, current);
  // BigInt throws on a fraction, so a price times a million has to come out whole: 0.12 dollars
  // becomes 120,000. Whether a size is available follows from the plan, whether it is enabled from
  // the admin's switch, and neither affects the other. Running tasks count on each size without a
  // GPU, and GPU sizes report none.
  return {
    id,
    sizeName,
    gpu: gpuMemoryGib > 0,
    requiredPlan: isMissing ? plan : "",
    available: !isMissing,
    enabled: !organization.disabledComputers?.includes(id),
    vcpuCount,
    memoryGib,
    gpuMemoryGib,
    hourlyPriceMicros: BigInt(dollars * 1_000_000),
    organizationUsage:
      gpuMemoryGib > 0 ? { count: 0, limit: gpuComputers } : { count: running, limit: cpuComputers },
  };
}
