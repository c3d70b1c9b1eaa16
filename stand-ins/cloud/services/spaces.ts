/*
 * Serves the Spaces of a workspace: listing, creating, renaming, archiving, and adding or removing
 * people. Calls about an existing Space go through `spaceFor`, which finds it only if it is open
 * to the caller; archiving it or removing somebody else also needs `checkManager`. People to add
 * are first sorted by `membersToAdd` into members and invited addresses, and then stored by
 * separate helpers. Creation does all its own checks before it writes, so that a refused request
 * leaves nothing half done.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { longestName, longestSpacePurpose } from "~/packages/agreed/limits.ts";
import type { SpaceSchema, SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { type WorkspaceCaller, workspaceMemberOf } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { checkedAddress } from "../email-address.ts";
import { repositoryOf } from "../files/repositories.ts";
import { invitePerson } from "../invitations.ts";
import { pageOf } from "../paging.ts";
import type { InvitationRecord, SpaceRecord } from "../records.ts";
import { refusal } from "../refusal.ts";
import { addSpace, leaveSpace, openSpaces, setMembers } from "../spaces.ts";

export function spaceService(cloud: Cloud): ServiceImpl<typeof SpaceService> {
  const { state } = cloud;
  const spaceFor = (
    context: HandlerContext,
    workspaceId: string,
    spaceId: string,
  ): { readonly caller: WorkspaceCaller; readonly space: SpaceRecord } => {
    const caller = workspaceMemberOf(cloud, context, workspaceId);
    // Searches only what is open to this person, so a Space they aren't in looks the same as one
    // that doesn't exist.
    const space = openSpaces(cloud, workspaceId, caller.person.id).find((one) => one.id === spaceId);
    if (!space) throw refusal(Code.NotFound, "This Space is no longer open to you.");
    return { caller, space };
  };
  return {
    listSpaces({ workspaceId, pageSize, pageToken }, context) {
      const { person } = workspaceMemberOf(cloud, context, workspaceId);
      const spaces = openSpaces(cloud, workspaceId, person.id);
      const { page, nextPageToken } = pageOf(spaces, pageSize, pageToken, (one) => one.id);
      return { spaces: page.map((space) => spaceMessage(cloud, space)), nextPageToken };
    },

    createSpace({ workspaceId, name, userIds, emails, idempotencyKey }, context) {
      const caller = workspaceMemberOf(cloud, context, workspaceId);
      if (!caller.organization.features.includes("spaces"))
        throw refusal(Code.FailedPrecondition, "Spaces aren’t turned on in this organization.");
      // Looked up before anybody is invited, so a repeated request gets the first Space back and
      // sends no second invitation. The key counts only for the same person and workspace, and the
      // other fields of the repeat are not compared.
      const known = state.spaces.find(
        (one) =>
          one.createdBy === caller.person.id &&
          one.workspaceId === workspaceId &&
          idempotencyKey !== "" &&
          one.idempotencyKey === idempotencyKey,
      );
      if (known) return { space: spaceMessage(cloud, known) };
      const people = membersToAdd(cloud, caller, [caller.person.id], userIds, emails);
      const facts = {
        workspaceId,
        idempotencyKey,
        createdBy: caller.person.id,
        name: checkText(name, longestName) || refuseEmptyName(),
      };
      const sent = invite(cloud, caller, facts.name, people.invited);
      const { space } = addSpace(cloud, facts, people.memberIds);
      // Has to wait for `addSpace`, since the invitations are noted on the record it returns.
      keepInvitations(cloud, space, sent);
      return { space: spaceMessage(cloud, space) };
    },

    updateSpace({ workspaceId, spaceId, name, purpose }, context) {
      const { space } = spaceFor(context, workspaceId, spaceId);
      // Both texts are checked before either is stored, so a purpose that is too long doesn't let
      // the new name through. A field left undefined keeps its value, while a purpose of blanks
      // clears it.
      const next = {
        name: name === undefined ? space.name : checkText(name, longestName) || refuseEmptyName(),
        purpose: purpose === undefined ? space.purpose : checkText(purpose, longestSpacePurpose),
      };
      Object.assign(space, next);
      cloud.changed();
      return {};
    },

    archiveSpace({ workspaceId, spaceId }, context) {
      const { caller, space } = spaceFor(context, workspaceId, spaceId);
      checkManager(caller, space);
      archive(cloud, space);
      return {};
    },

    addSpaceMembers({ workspaceId, spaceId, userIds, emails }, context) {
      const { caller, space } = spaceFor(context, workspaceId, spaceId);
      // There is no manager check here: any member of the Space may add people of the workspace.
      // Outside addresses need an admin, which `membersToAdd` enforces.
      const people = membersToAdd(cloud, caller, space.memberIds, userIds, emails);
      keepInvitations(cloud, space, invite(cloud, caller, space.name, people.invited));
      setMembers(cloud, space, people.memberIds);
      return {};
    },

    removeSpaceMember({ workspaceId, spaceId, userId }, context) {
      const { caller, space } = spaceFor(context, workspaceId, spaceId);
      if (!space.memberIds.includes(userId))
        throw refusal(Code.NotFound, "This person is no longer in the Space.");
      // Anyone may leave; only taking out somebody else needs the creator or an admin.
      if (userId !== caller.person.id) checkManager(caller, space);
      leaveSpace(cloud, space, userId);
      return {};
    },
  };
}

interface NewPeople {
  readonly memberIds: readonly string[];
  readonly invited: readonly string[];
}

/** Who is meant: people of the workspace join at once, others get an invitation. */
function membersToAdd(
  cloud: Cloud,
  { organization, workspace, member }: WorkspaceCaller,
  present: readonly string[],
  userIds: readonly string[],
  emails: readonly string[],
): NewPeople {
  // Somebody in the organization who is excluded from this workspace counts as outside: their id
  // is refused, but their address can be invited. An undefined id, from an address nobody has, is
  // outside as well.
  const isInWorkspace = (personId: string | undefined): personId is string =>
    organization.members.some((one) => one.personId === personId) &&
    !workspace.excluded.includes(personId ?? "");
  if (!userIds.every(isInWorkspace)) throw refusal(Code.NotFound, "This person is not in the workspace.");
  const typed = emails.map(checkedAddress);
  // Stays in step with `typed`, with undefined for unknown addresses, because the next line pairs
  // them by index. If only the second of two addresses is known, this is [undefined, its id] and
  // the first is invited.
  const known = typed.map((email) => cloud.state.people.find((one) => one.email === email)?.id);
  const invited = typed.filter((_, index) => !isInWorkspace(known[index]));
  if (invited.length > 0 && member.role !== "admin")
    throw refusal(Code.PermissionDenied, "Only an organization admin can invite new people.");
  return {
    memberIds: [...new Set([...present, ...userIds, ...known.filter(isInWorkspace)])],
    invited: [...new Set(invited)],
  };
}

/** Invites people into the organization, from where the Space opens to them. */
function invite(
  cloud: Cloud,
  { person, organization, workspace }: WorkspaceCaller,
  spaces: string,
  emails: readonly string[],
): readonly InvitationRecord[] {
  // Invited people join as plain members and only in this workspace, whatever the role of the
  // inviter. `spaces` carries the name of a single Space.
  const facts = { inviterId: person.id, role: "member", workspaceIds: [workspace.id], spaces } as const;
  return emails.map((email) => invitePerson(cloud, organization, { ...facts, email }));
}

function keepInvitations(cloud: Cloud, space: SpaceRecord, sent: readonly InvitationRecord[]): void {
  // A new invitation replaces the one for the same address, so each address shows its latest
  // expiry. With nothing sent, all the old ones stay.
  const others = space.invitations.filter((one) =>
    sent.every((invitation) => invitation.email !== one.email),
  );
  space.invitations = [...others, ...sent.map(({ email, expiresAt }) => ({ email, expiresAt }))];
  cloud.changed();
}

function archive(cloud: Cloud, space: SpaceRecord): void {
  // The record is marked, not deleted, and then emptied of members.
  space.archived = true;
  setMembers(cloud, space, []);
}

function checkManager({ person, member }: WorkspaceCaller, space: SpaceRecord): void {
  if (space.createdBy !== person.id && member.role !== "admin")
    throw refusal(Code.PermissionDenied, "Only an admin or whoever started this Space can do this.");
}

function checkText(text: string, limit: number): string {
  const trimmed = text.trim();
  // Measured after trimming, so blanks at the ends don't count. The length is in UTF-16 units,
  // where many emoji take two or more.
  if (trimmed.length > limit) throw refusal(Code.InvalidArgument, `Use at most ${limit} characters.`);
  return trimmed;
}

/**
 * Returns never, so it can stand after `||` where a string is expected.
 */
function refuseEmptyName(): never {
  throw refusal(Code.InvalidArgument, "Give the Space a name.");
}

function spaceMessage(cloud: Cloud, space: SpaceRecord): MessageInitShape<typeof SpaceSchema> {
  // The names people use in an organization are kept on its members, so the way there leads from
  // the Space through its workspace.
  const organizationId = cloud.state.workspaces.find((one) => one.id === space.workspaceId)?.organizationId;
  const profiles = cloud.state.organizations.find((one) => one.id === organizationId)?.members ?? [];
  return {
    id: space.id,
    name: space.name,
    purpose: space.purpose,
    createdBy: space.createdBy,
    repositoryId: repositoryOf(cloud, space.workspaceId, "space", space.id)?.id,
    members: space.memberIds.map((userId) => {
      // Either lookup may find nothing; the member is still listed by id. What the organization's
      // profile says goes before the person's own name and picture, and a blank in the profile
      // falls back to them.
      const person = cloud.state.people.find((one) => one.id === userId);
      const profile = profiles.find((one) => one.personId === userId);
      return {
        userId,
        name: profile?.name || person?.name,
        email: person?.email,
        imageId: profile?.imageId || person?.imageId,
      };
    }),
    invitations: space.invitations.map(({ email, expiresAt }) => ({
      email,
      expiresAt: timestampFromMs(expiresAt),
    })),
  };
}
