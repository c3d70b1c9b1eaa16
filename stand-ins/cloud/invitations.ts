/*
 * Invites people to an organization by mail and, when they have an account already, by a
 * notification in their inbox too. `invitePerson` checks for room, replaces any earlier invitation
 * to the same address and hands the new one to `sendInvitation`, which can also be called again
 * for an existing invitation. The mail's link carries the code, while notifications refer to the
 * invitation by its id.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { Code } from "@connectrpc/connect";
import type { Cloud } from "./cloud.ts";
import { moveNotifications, notify } from "./inbox.ts";
import { sendMail } from "./mail.ts";
import type { InvitationRecord, OrganizationRecord } from "./records.ts";
import { refusal } from "./refusal.ts";

const invitationLifeMs = 7 * 24 * 60 * 60_000;

/** Invites somebody into an organization; a newer invitation takes the place of the one they have. */
export function invitePerson(
  cloud: Cloud,
  organization: OrganizationRecord,
  invited: Pick<InvitationRecord, "email" | "inviterId" | "role" | "workspaceIds" | "spaces">,
): InvitationRecord {
  const { state } = cloud;
  const isForThem = (one: InvitationRecord) =>
    one.organizationId === organization.id && one.email === invited.email;
  const others = openInvitations(cloud, organization).filter((one) => !isForThem(one));
  // Open invitations take up room like members, except the one being replaced. With a limit of 5,
  // three members and one other invitation pass, four members and one don't. Checked before
  // anything changes, so a refusal leaves the earlier invitation as it was.
  checkRoom(organization, organization.members.length + others.length);
  const invitation: InvitationRecord = {
    ...invited,
    id: randomUUID(),
    organizationId: organization.id,
    code: randomBytes(16).toString("hex"),
    expiresAt: 0,
  };
  // The new invitation gets a new id, so notifications about the old ones must be withdrawn here
  // by the old ids.
  for (const { id } of state.invitations.filter(isForThem))
    moveNotifications(cloud, "withdrawn", (one) => one.subjectId === id);
  state.invitations = [...state.invitations.filter((one) => !isForThem(one)), invitation];
  sendInvitation(cloud, organization, invitation);
  return invitation;
}

export function sendInvitation(
  cloud: Cloud,
  organization: OrganizationRecord,
  invitation: InvitationRecord,
): void {
  // Set on each sending, so sending again starts the seven days anew and replaces the 0 of a fresh
  // invitation.
  invitation.expiresAt = cloud.now() + invitationLifeMs;
  const sender = cloud.state.people.find((one) => one.id === invitation.inviterId);
  // Who skipped the welcome hasn't told a name.
  const inviter = sender?.name || sender?.email || organization.name;
  const link = `${cloud.origin()}/invite?code=${invitation.code}`;
  sendMail(cloud, {
    to: invitation.email,
    subject: "You’re invited to an organization on Zumo",
    text: `${inviter} invited you to ${organization.name}. Open ${link} or sign in with this address to join. The invitation lasts 7 days.`,
    link,
  });
  const person = cloud.state.people.find((one) => one.email === invitation.email);
  // Without an account there is no inbox, and the mail has to do.
  if (!person) return;
  // Withdraws what an earlier sending left in the inbox. It must run before `notify`, or it would
  // take back the new notification too.
  moveNotifications(cloud, "withdrawn", (one) => one.subjectId === invitation.id);
  notify(cloud, person.id, {
    kind: "invitation",
    title: `Join ${organization.name}`,
    body: `${inviter} invited you.`,
    link: "",
    badge: true,
    subjectId: invitation.id,
  });
}

export function openInvitations(cloud: Cloud, organization: OrganizationRecord): readonly InvitationRecord[] {
  return cloud.state.invitations.filter(
    (one) => one.organizationId === organization.id && one.expiresAt > cloud.now(),
  );
}

export function checkRoom({ name, memberLimit }: OrganizationRecord, taken: number): void {
  // A limit of 0 means no limit. `taken` is counted without the new place, so it must be below the
  // limit, not equal to it.
  if (memberLimit === 0 || taken < memberLimit) return;
  throw refusal(Code.FailedPrecondition, `${name} has all the members that its plan allows.`, {
    errorCode: "organization_full",
    headers: { "x-zumo-member-limit": String(memberLimit) },
  });
}
