import { createHash } from "node:crypto";
import { Code, type HandlerContext } from "@connectrpc/connect";
import type { Cloud } from "./cloud.ts";
import type {
  MemberRecord,
  OrganizationRecord,
  PersonRecord,
  SignInRecord,
  WorkspaceRecord,
} from "./records.ts";
import { refusal } from "./refusal.ts";

export interface Caller {
  readonly signIn: SignInRecord;
  readonly person: PersonRecord;
}
/** The person, or a program with one of their API keys, which gets no further than the key's organization. */
interface AnyCaller {
  readonly person: PersonRecord;
  readonly signIn: SignInRecord;
  readonly keyFor?: string;
}
export type MemberCaller = Caller & {
  readonly organization: OrganizationRecord;
  readonly member: MemberRecord;
};
export type WorkspaceCaller = MemberCaller & { readonly workspace: WorkspaceRecord };

/** Who asks, by the token of the request; nothing when nobody is signed in. */
export function callerOf(cloud: Cloud, context: HandlerContext): Caller | undefined {
  const digest = digestIn(context);
  const signIn = cloud.state.signIns.find((one) => one.tokenDigest === digest);
  const person = cloud.state.people.find((one) => one.id === signIn?.personId);
  return signIn && person && { signIn, person };
}

/** Who asks; refuses those who are not signed in, programs, and restricted accounts. */
export function signedIn(cloud: Cloud, context: HandlerContext): Caller {
  const caller = signedInOrKey(cloud, context);
  if (caller.keyFor) throw refusal(Code.PermissionDenied, "An API key can’t do this. Sign in instead.");
  return caller;
}

/** Who asks, a program included. */
export function signedInOrKey(cloud: Cloud, context: HandlerContext): AnyCaller {
  const caller = callerOf(cloud, context) ?? keyCallerOf(cloud, context);
  if (!caller) throw refusal(Code.Unauthenticated, "Sign in to go on.");
  if (caller.person.restricted)
    throw refusal(Code.PermissionDenied, "Your Zumo account is restricted.", {
      errorCode: "account_restricted",
    });
  return caller;
}

/** Who asks, as a member of an organization. To others the organization doesn't exist. */
export function memberOf(cloud: Cloud, context: HandlerContext, organizationId: string): MemberCaller {
  const caller = signedInOrKey(cloud, context);
  const organization = cloud.state.organizations.find((one) => one.id === organizationId);
  const member = organization?.members.find((one) => one.personId === caller.person.id);
  if (!organization || !member || (caller.keyFor ?? organizationId) !== organizationId)
    throw refusal(Code.PermissionDenied, "You’re not in this organization.");
  return { ...caller, organization, member };
}

export function adminOf(cloud: Cloud, context: HandlerContext, organizationId: string): MemberCaller {
  const caller = memberOf(cloud, context, organizationId);
  if (caller.member.role !== "admin")
    throw refusal(Code.PermissionDenied, "Only an organization admin can do this.");
  return caller;
}

export function workspaceMemberOf(
  cloud: Cloud,
  context: HandlerContext,
  workspaceId: string,
): WorkspaceCaller {
  const caller = signedInOrKey(cloud, context);
  const workspace = workspacesOf(cloud, caller.person.id).find((one) => one.id === workspaceId);
  if (!workspace) throw refusal(Code.PermissionDenied, "You’re not in this workspace.");
  return { ...memberOf(cloud, context, workspace.organizationId), workspace };
}

/** The workspaces a person is in, in the order they were made. */
export function workspacesOf(cloud: Cloud, personId: string): readonly WorkspaceRecord[] {
  return cloud.state.workspaces.filter(
    (workspace) =>
      !workspace.excluded.includes(personId) &&
      cloud.state.organizations.some(
        (organization) =>
          organization.id === workspace.organizationId &&
          organization.members.some((member) => member.personId === personId),
      ),
  );
}

/**
 * Takes the organization from the sessions that have it open, everybody's or one person's. They choose the next place
 * themselves, so that nobody ends up elsewhere without a word.
 */
export function leavePlace(cloud: Cloud, organizationId: string, personId?: string): void {
  for (const signIn of cloud.state.signIns)
    if (signIn.organizationId === organizationId && (personId ?? signIn.personId) === signIn.personId) {
      signIn.organizationId = "";
      signIn.workspaceId = "";
    }
}

function keyCallerOf(cloud: Cloud, context: HandlerContext): AnyCaller | undefined {
  const digest = digestIn(context);
  const grant = cloud.state.apiGrants.find((one) => one.kind === "key" && one.keyDigest === digest);
  const person = cloud.state.people.find((one) => one.id === grant?.personId);
  if (!grant || !person) return undefined;
  grant.lastUsedAt = cloud.now();
  cloud.changed();
  const signIn: SignInRecord = {
    id: grant.id,
    tokenDigest: grant.keyDigest,
    personId: person.id,
    client: "cli",
    operatingSystem: "",
    browser: "",
    model: "",
    signedInAt: grant.createdAt,
    lastUsedAt: grant.lastUsedAt,
    organizationId: grant.organizationId,
    workspaceId: "",
  };
  return { person, signIn, keyFor: grant.organizationId };
}

function digestIn(context: HandlerContext): string | undefined {
  const token = /^Bearer (.+)$/.exec(context.requestHeader.get("authorization") ?? "")?.[1];
  return token && tokenDigest(token);
}

export function tokenDigest(token: string): string {
  return createHash("sha256").update(token).digest("hex");
}
