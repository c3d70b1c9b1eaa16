/*
 * Manages access to the API: keys that people make for themselves, and the consent steps by which
 * one outside app gets connected. Both kinds end up as records in the shared apiGrants list, which
 * is listed and revoked in the same way for each. Making, listing and approving go through
 * apiMember, so they need a membership and an organization with the public API on. The consent
 * calls all pass their parameters through checkedParams before an address to return to is built.
 */
import { randomBytes, randomUUID } from "node:crypto";
import type { MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { longestName } from "~/packages/agreed/limits.ts";
import {
  type ApiGrantSchema,
  type AuthorizationParams,
  type AuthService,
  GrantKind,
} from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { memberOf, signedIn, tokenDigest } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import type { ApiGrantRecord } from "../records.ts";
import { refusal } from "../refusal.ts";

/** The one outside app that this service knows, with the addresses it may be sent back to. */
const client = {
  id: "https://storyboard.example/client",
  name: "Storyboard Desk",
  redirectUris: ["https://storyboard.example/callback", "http://127.0.0.1:8976/callback"],
} as const;

/**
 * Picking the methods by name lets the compiler check these handlers without asking for the rest
 * of AuthService.
 */
type GrantMethods = Pick<
  ServiceImpl<typeof AuthService>,
  | "createApiKey"
  | "listApiGrants"
  | "revokeApiGrant"
  | "getAuthorizationRequest"
  | "approveAuthorization"
  | "denyAuthorization"
>;

export function grantMethods(cloud: Cloud): GrantMethods {
  const { state } = cloud;
  return {
    createApiKey({ name: typed, organizationId }, context) {
      const { person } = apiMember(cloud, context, organizationId);
      // Trimming comes first, so a name of spaces alone is refused and spaces at the ends don't
      // count towards the limit.
      const name = typed.trim();
      if (!name || name.length > longestName) throw refusal(Code.InvalidArgument, "Give the key a name.");
      // 24 random bytes make 32 base64url characters, so a key has 37 with its prefix. The record
      // keeps only a digest and the first ten characters, "zumo_" and five more, so this answer is
      // the one place where the whole key appears.
      const key = `zumo_${randomBytes(24).toString("base64url")}`;
      const grant: ApiGrantRecord = {
        id: randomUUID(),
        personId: person.id,
        organizationId,
        kind: "key",
        name,
        keyPrefix: key.slice(0, 10),
        keyDigest: tokenDigest(key),
        clientId: "",
        createdAt: cloud.now(),
      };
      state.apiGrants.push(grant);
      cloud.changed();
      return { grant: grantMessage(grant), key };
    },

    // Grants are appended as they are made, so reversing a copy gives the order without disturbing
    // the stored list. People see only their own grants, not those of other members.
    listApiGrants({ organizationId }, context) {
      const { person } = apiMember(cloud, context, organizationId);
      return {
        // The newest first.
        grants: state.apiGrants
          .toReversed()
          .filter((one) => one.organizationId === organizationId && one.personId === person.id)
          .map(grantMessage),
      };
    },

    revokeApiGrant({ grantId }, context) {
      const { person } = signedIn(cloud, context);
      // A grant that belongs to somebody else gets the same answer as one that is gone.
      if (!state.apiGrants.some((one) => one.id === grantId && one.personId === person.id))
        throw refusal(Code.NotFound, "This access was removed already.");
      state.apiGrants = state.apiGrants.filter((one) => one.id !== grantId);
      cloud.changed();
      return {};
    },

    // An unknown app or address makes checkedParams throw. Any other fault is returned as a
    // refusal with an address that carries the error back to the app.
    getAuthorizationRequest({ params }, context) {
      const { person } = signedIn(cloud, context);
      const { redirectUri, fault } = checkedParams(params);
      return {
        clientName: client.name,
        clientHost: new URL(client.id).host,
        redirectHost: new URL(redirectUri).host,
        refusal: fault
          ? {
              description: fault,
              returnUri: backTo(redirectUri, { error: "invalid_request", state: params!.state }),
            }
          : undefined,
        organizations: state.organizations
          .filter(
            (one) =>
              one.features.includes("public_api") &&
              one.members.some((member) => member.personId === person.id),
          )
          .map(({ id, name }) => ({ id, name })),
      };
    },

    approveAuthorization({ params, organizationId }, context) {
      const { person } = apiMember(cloud, context, organizationId);
      const { redirectUri, fault } = checkedParams(params);
      if (fault) throw refusal(Code.InvalidArgument, fault);
      // Approving again keeps the existing grant, so the app is listed once for each person and
      // organization.
      const isConnected = state.apiGrants.some(
        (one) =>
          one.personId === person.id && one.organizationId === organizationId && one.clientId === client.id,
      );
      if (!isConnected)
        state.apiGrants.push({
          id: randomUUID(),
          personId: person.id,
          organizationId,
          kind: "oauth",
          name: client.name,
          keyPrefix: "",
          keyDigest: "",
          clientId: client.id,
          createdAt: cloud.now(),
        });
      cloud.changed();
      const code = randomBytes(24).toString("base64url");
      return { redirectUri: backTo(redirectUri, { code, state: params!.state }) };
    },

    // A fault in the other parameters doesn't matter here, since the answer is a refusal anyway.
    // The address is still checked, because the browser is sent there.
    denyAuthorization({ params }, context) {
      signedIn(cloud, context);
      const { redirectUri } = checkedParams(params);
      return { redirectUri: backTo(redirectUri, { error: "access_denied", state: params!.state }) };
    },
  };
}

/**
 * Membership is checked before the feature, so memberOf can refuse a caller before anything is
 * said about the organization.
 */
function apiMember(cloud: Cloud, context: Parameters<typeof memberOf>[1], organizationId: string) {
  const caller = memberOf(cloud, context, organizationId);
  if (!caller.organization.features.includes("public_api"))
    throw refusal(Code.FailedPrecondition, "The Zumo API isn’t on for this organization.");
  return caller;
}

/** Nobody is sent to an address that the app didn't register. */
function checkedParams(params: AuthorizationParams | undefined) {
  // The match is exact: an extra slash or query is enough to be refused. Missing parameters fail
  // the next check, which is why callers may use params! afterwards.
  const redirectUri = client.redirectUris.find((one) => one === params?.redirectUri);
  if (params?.clientId !== client.id || !redirectUri)
    throw refusal(Code.InvalidArgument, "This app isn’t known to Zumo. Check its address.");
  // An S256 challenge is a SHA-256 digest of 32 bytes, which is 43 base64url characters without
  // padding. A fault here is returned and not thrown, as the address is known by now and can
  // receive the error.
  const isWhole =
    params.responseType === "code" &&
    params.codeChallengeMethod === "S256" &&
    /^[\w-]{43}$/.test(params.codeChallenge);
  return { redirectUri, fault: isWhole ? "" : "The app asked in a way that isn’t safe. Tell its maker." };
}

/**
 * Setting the parameters through URL escapes their values. With the error "access_denied" and the
 * state "a b", the address ends in "?error=access_denied&state=a+b".
 */
function backTo(address: string, query: Readonly<Record<string, string>>): string {
  const url = new URL(address);
  for (const [name, value] of Object.entries(query)) url.searchParams.set(name, value);
  return url.href;
}

/**
 * The key's digest and the person's id stay out of the message. A grant that was never used has no
 * time to convert, so the field is left unset.
 */
function grantMessage(grant: ApiGrantRecord): MessageInitShape<typeof ApiGrantSchema> {
  return {
    id: grant.id,
    kind: grant.kind === "key" ? GrantKind.KEY : GrantKind.OAUTH,
    name: grant.name,
    keyPrefix: grant.keyPrefix,
    clientId: grant.clientId,
    createdAt: timestampFromMs(grant.createdAt),
    lastUsedAt: grant.lastUsedAt === undefined ? undefined : timestampFromMs(grant.lastUsedAt),
  };
}
