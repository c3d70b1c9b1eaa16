/*
 * Handles who belongs to an organization: its members, their roles, and the invitations that bring
 * new ones in. Admins invite, resend, cancel and change roles, while the invited person looks up,
 * accepts or declines. Accepting turns an invitation into a membership, sets which workspaces the
 * person sees and moves their sign-in to the organization. An invitation that is answered or
 * cancelled leaves through removeInvitation, which also moves its notifications. Role changes and
 * removals both guard against losing the last admin.
 */
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  OrganizationRole,
  type OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { adminOf, callerOf, leavePlace, memberOf, signedIn } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { checkedAddress } from "../email-address.ts";
import { moveNotifications } from "../inbox.ts";
import { checkRoom, invitePerson, openInvitations, sendInvitation } from "../invitations.ts";
import type { InvitationRecord, MemberRecord, OrganizationRecord, Role } from "../records.ts";
import { refusal } from "../refusal.ts";
import { joinSpaces, leaveSpaces } from "../spaces.ts";

/**
 * Turns stored roles into those of the API; roleOf goes the other way.
 */
export const organizationRoles = { admin: OrganizationRole.ADMIN, member: OrganizationRole.MEMBER } as const;

type MemberMethods = Pick<
  ServiceImpl<typeof OrganizationService>,
  | "listMembers"
  | "inviteMember"
  | "updateMember"
  | "removeMember"
  | "resendInvitation"
  | "cancelInvitation"
  | "lookUpInvitation"
  | "acceptInvitation"
  | "declineInvitation"
>;

export function memberMethods(cloud: Cloud): MemberMethods {
  const { state } = cloud;
  return {
    listMembers({ organizationId }, context) {
      const { organization } = memberOf(cloud, context, organizationId);
      return {
        members: organization.members.map((member) => {
          // A name or image kept on the membership wins over the person's own, which fills in when
          // there is none.
          const person = state.people.find((one) => one.id === member.personId);
          return {
            userId: member.personId,
            name: member.name || person?.name,
            email: person?.email,
            role: organizationRoles[member.role],
            imageId: member.imageId || person?.imageId,
          };
        }),
        invitations: state.invitations
          .filter((one) => one.organizationId === organizationId)
          .map(({ id, email, role, expiresAt }) => ({
            id,
            email,
            role: organizationRoles[role],
            expiresAt: timestampFromMs(expiresAt),
          })),
        memberLimit: organization.memberLimit,
      };
    },

    inviteMember({ organizationId, email: typed, role, workspaceIds }, context) {
      const { organization, person } = adminOf(cloud, context, organizationId);
      const email = checkedAddress(typed);
      // Nobody may have this address yet. The id is then undefined and matches no member, so the
      // invitation goes ahead.
      const invited = state.people.find((one) => one.email === email);
      if (organization.members.some((member) => member.personId === invited?.id))
        throw refusal(Code.AlreadyExists, `${email} is a member already.`);
      const open = openInvitations(cloud, organization);
      if (open.some((one) => one.email === email))
        throw refusal(Code.AlreadyExists, `${email} is invited already.`);
      const invitation = { email, inviterId: person.id, role: roleOf(role), workspaceIds, spaces: "" };
      invitePerson(cloud, organization, invitation);
      return {};
    },

    resendInvitation({ organizationId, invitationId }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      const invitation = invitationIn(cloud, organization, invitationId);
      // The invitation being resent is left out so that it isn't counted as one of the others.
      // With 4 members and 3 open invitations, this one among them, checkRoom gets 4 + 2 = 6.
      const others = openInvitations(cloud, organization).filter((one) => one !== invitation);
      checkRoom(organization, organization.members.length + others.length);
      sendInvitation(cloud, organization, invitation);
      return {};
    },

    cancelInvitation({ organizationId, invitationId }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      removeInvitation(cloud, invitationIn(cloud, organization, invitationId));
      return {};
    },

    updateMember({ organizationId, userId, role }, context) {
      const { organization } = adminOf(cloud, context, organizationId);
      const member = memberIn(organization, userId);
      // Only a change to member can cost the organization its last admin. The check has to run
      // before the role is overwritten, because it reads the old one.
      if (roleOf(role) === "member") refuseLastAdmin(organization, member);
      member.role = roleOf(role);
      cloud.changed();
      return {};
    },

    removeMember({ organizationId, userId }, context) {
      const caller = memberOf(cloud, context, organizationId);
      // People may leave by themselves; removing anybody else takes an admin.
      if (caller.person.id !== userId) adminOf(cloud, context, organizationId);
      const member = memberIn(caller.organization, userId);
      // This comes before the check for the last admin, whose advice to promote somebody else is
      // no use to a person who is alone.
      if (caller.organization.members.length === 1)
        throw refusal(Code.FailedPrecondition, "You’re the only member. Delete the organization instead.");
      refuseLastAdmin(caller.organization, member);
      caller.organization.members = caller.organization.members.filter((one) => one !== member);
      leavePlace(cloud, organizationId, userId);
      leaveSpaces(cloud, organizationId, userId);
      cloud.changed("members");
      return {};
    },

    // This needs no sign-in: without a caller, "yours" is simply false. An expired invitation is
    // still described, marked as expired, while accepting it is refused.
    lookUpInvitation({ code }, context) {
      const invitation = state.invitations.find((one) => one.code === code);
      const organization = state.organizations.find((one) => one.id === invitation?.organizationId);
      if (!invitation || !organization)
        throw refusal(Code.NotFound, "This invitation is no longer available.");
      return {
        organizationName: organization.name,
        inviter: state.people.find((one) => one.id === invitation.inviterId)?.name,
        email: invitation.email,
        role: organizationRoles[invitation.role],
        spaces: invitation.spaces,
        expiresAt: timestampFromMs(invitation.expiresAt),
        expired: invitation.expiresAt <= cloud.now(),
        yours: callerOf(cloud, context)?.person.email === invitation.email,
      };
    },

    acceptInvitation({ invitationId }, context) {
      const { person, signIn } = signedIn(cloud, context);
      const { invitation, organization } = ownInvitation(cloud, context, invitationId);
      // Room is checked again on acceptance, before anything changes, so a refusal leaves the
      // invitation open.
      checkRoom(organization, organization.members.length);
      // This has to be worked out before the push below, after which the person would belong to an
      // organization in every case.
      const isNewcomer = !state.organizations.some((one) =>
        one.members.some((member) => member.personId === person.id),
      );
      organization.members.push({
        personId: person.id,
        role: invitation.role,
        approvalMode: "auto",
        name: "",
        imageId: "",
      });
      // Somebody whose first organization comes by invitation skips the rest of onboarding and
      // gets the introduction instead.
      if (isNewcomer && person.needsOnboarding) {
        person.needsOnboarding = false;
        person.needsIntroduction = true;
      }
      const workspaces = state.workspaces.filter((one) => one.organizationId === organization.id);
      // An invitation that names no workspaces opens all of them. If it names only A out of A and
      // B, the person is excluded from B. Exclusions left from earlier are lifted where access is
      // given.
      for (const workspace of workspaces)
        if (invitation.workspaceIds.length > 0 && !invitation.workspaceIds.includes(workspace.id))
          workspace.excluded.push(person.id);
        else workspace.excluded = workspace.excluded.filter((one) => one !== person.id);
      signIn.organizationId = organization.id;
      // This follows the loop because it picks the first workspace that the person isn't excluded
      // from. There may be none, and the sign-in then has no workspace.
      signIn.workspaceId = workspaces.find((one) => !one.excluded.includes(person.id))?.id ?? "";
      removeInvitation(cloud, invitation, "resolved");
      joinSpaces(cloud, organization.id, person);
      cloud.changed("members");
      return { workspaceId: signIn.workspaceId };
    },

    declineInvitation({ invitationId }, context) {
      removeInvitation(cloud, ownInvitation(cloud, context, invitationId).invitation, "resolved");
      return {};
    },
  };
}

/**
 * Drops the invitation and moves the notifications about it to the given end. Cancelling uses the
 * default, "withdrawn"; accepting and declining pass "resolved".
 */
function removeInvitation(
  cloud: Cloud,
  invitation: InvitationRecord,
  end: "resolved" | "withdrawn" = "withdrawn",
): void {
  cloud.state.invitations = cloud.state.invitations.filter((one) => one !== invitation);
  moveNotifications(cloud, end, (one) => one.subjectId === invitation.id);
  cloud.changed();
}

/** An invitation that the caller can still answer; to everybody else it doesn't exist. */
function ownInvitation(cloud: Cloud, context: HandlerContext, invitationId: string) {
  // The address must be that of the signed-in person, so knowing an id isn't enough. An invitation
  // that expires at this very moment counts as expired, as it does in lookUpInvitation.
  const { person } = signedIn(cloud, context);
  const invitation = cloud.state.invitations.find(
    (one) => one.id === invitationId && one.email === person.email && one.expiresAt > cloud.now(),
  );
  const organization = cloud.state.organizations.find((one) => one.id === invitation?.organizationId);
  if (!invitation || !organization) throw refusal(Code.NotFound, "This invitation is no longer available.");
  return { invitation, organization };
}

/**
 * Finds an invitation for an admin, expired or not, but only within the admin's own organization.
 */
function invitationIn(cloud: Cloud, organization: OrganizationRecord, id: string): InvitationRecord {
  const invitation = cloud.state.invitations.find(
    (one) => one.id === id && one.organizationId === organization.id,
  );
  if (!invitation) throw refusal(Code.NotFound, "This invitation is gone. It may have been answered.");
  return invitation;
}

function memberIn(organization: OrganizationRecord, personId: string): MemberRecord {
  const member = organization.members.find((one) => one.personId === personId);
  if (!member) throw refusal(Code.NotFound, "This person is no longer in the organization.");
  return member;
}

/**
 * Throws if the member is the only admin. Ordinary members pass, and so does an admin when there
 * is a second one.
 */
function refuseLastAdmin(organization: OrganizationRecord, member: MemberRecord): void {
  if (member.role === "admin" && organization.members.filter((one) => one.role === "admin").length === 1)
    throw refusal(Code.FailedPrecondition, "Make somebody else an admin first.");
}

/**
 * Any value other than ADMIN, an unspecified one included, becomes "member", so admin rights are
 * given only when asked for outright.
 */
function roleOf(role: OrganizationRole): Role {
  return role === OrganizationRole.ADMIN ? "admin" : "member";
}
