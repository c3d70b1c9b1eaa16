/*
 * Checks what reaches the service from outside a person's own sign-in: a provider connection that
 * comes back with a ticket, an outside app's authorization, and a script with an API key. The
 * tests share one running cloud and act in the first sample organization. In each, a call that
 * works is set beside one that differs in a single respect, such as the person, the address or the
 * moment, so the refusal can be put down to that difference.
 */
import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ConnectionReturn, ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { OrganizationService } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

/**
 * The address is read from running.origin inside the tests, not here at load.
 */
const running = testCloud();
const organizationId = sampleOrganizations[0].id;

test("a connection is finished once, and only by the person who started it", async () => {
  const own = clientOf(ConnectionService, running.origin, await signIn(running.origin));
  const other = clientOf(
    ConnectionService,
    running.origin,
    await signIn(running.origin, "jonas@tidewater.example"),
  );
  const { authorizationUrl } = await own.startConnection({
    organizationId,
    provider: "calendar",
    returnTo: ConnectionReturn.APP,
    scheme: "zumo",
  });
  // The redirect leads to a zumo: address, which fetch can't follow, so it is left unfollowed and
  // the ticket is read from the location header.
  const agreed = await fetch(authorizationUrl, { method: "POST", redirect: "manual" });
  const address = new URL(agreed.headers.get("location")!);
  expect(address.href).toMatch(/^zumo:\/\/connections\/finish\?/);
  const answer = {
    attemptId: address.searchParams.get("attempt")!,
    ticket: address.searchParams.get("ticket")!,
  };
  // The other person has to try first, while the attempt is still open. After the owner has
  // finished it, NotFound would say nothing about who asked.
  expect((await failureOf(other.finishConnection(answer))).code).toBe(Code.NotFound);
  expect((await own.finishConnection(answer)).connection?.providerName).toBe("Calendar");
  // The same answer from the same person now fails, so finishing uses the attempt up.
  expect((await failureOf(own.finishConnection(answer))).code).toBe(Code.NotFound);
});

test("an outside app is sent back only to an address it registered", async () => {
  const auth = clientOf(AuthService, running.origin, await signIn(running.origin));
  // An S256 challenge is a SHA-256 digest in unpadded base64url, which is 43 characters long.
  const params = {
    clientId: "https://storyboard.example/client",
    redirectUri: "https://storyboard.example/callback",
    responseType: "code",
    state: "word",
    codeChallenge: "a".repeat(43),
    codeChallengeMethod: "S256",
  };
  const { redirectUri } = await auth.approveAuthorization({ params, organizationId });
  expect(new URL(redirectUri).searchParams.get("state")).toBe("word");
  // The registered host is only the beginning of this one, so comparing prefixes would let it
  // through. Denying also sends the browser to the address, so it needs the same check as
  // approving.
  const elsewhere = { ...params, redirectUri: "https://storyboard.example.attacker.example/callback" };
  const refused = await failureOf(auth.denyAuthorization({ params: elsewhere }));
  expect(refused.code).toBe(Code.InvalidArgument);
});

test("an API key works in its organization, until it is revoked", async () => {
  const auth = clientOf(AuthService, running.origin, await signIn(running.origin));
  // This key is never used, which gives the list below a grant without lastUsedAt.
  await auth.createApiKey({ name: "Older", organizationId });
  const { key, grant } = await auth.createApiKey({ name: "Render server", organizationId });
  const script = clientOf(OrganizationService, running.origin, key);
  expect((await script.listOrganizations({})).organizations.map(({ id }) => id)).toEqual([organizationId]);
  expect((await script.listMembers({ organizationId })).members).not.toHaveLength(0);
  const { workspaces } = await clientOf(WorkspaceService, running.origin, key).listWorkspaces({});
  expect(workspaces.map((one) => one.organizationId)).toEqual([organizationId]);
  // The key is recognised in both calls but doesn't reach that far: one asks for another
  // organization, the other for the person's devices. Hence PermissionDenied and not
  // Unauthenticated.
  const refusals = [
    script.listMembers({ organizationId: sampleOrganizations[1].id }),
    clientOf(AuthService, running.origin, key).listDevices({}),
  ];
  for (const refused of refusals) expect((await failureOf(refused)).code).toBe(Code.PermissionDenied);

  const { grants } = await auth.listApiGrants({ organizationId });
  // Render server was made second and comes first, so the order is newest first. Its calls above
  // are what set lastUsedAt.
  expect(grants.map(({ name, lastUsedAt }) => [name, lastUsedAt !== undefined])).toEqual([
    ["Render server", true],
    ["Older", false],
  ]);
  // The client and the call are the ones that worked above, so only the revocation can explain the
  // failure.
  await auth.revokeApiGrant({ grantId: grant!.id });
  expect((await failureOf(script.listMembers({ organizationId }))).code).toBe(Code.Unauthenticated);
});
