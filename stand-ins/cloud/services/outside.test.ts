import { Code } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ConnectionReturn, ConnectionService } from "~/packages/api/gen/zumo/connection/v1/connection_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { clientOf, failureOf, signIn } from "../testing/client.ts";
import { testCloud } from "../testing/cloud.ts";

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
  const agreed = await fetch(authorizationUrl, { method: "POST", redirect: "manual" });
  const address = new URL(agreed.headers.get("location")!);
  expect(address.href).toMatch(/^zumo:\/\/connections\/finish\?/);
  const answer = {
    attemptId: address.searchParams.get("attempt")!,
    ticket: address.searchParams.get("ticket")!,
  };
  expect((await failureOf(other.finishConnection(answer))).code).toBe(Code.NotFound);
  expect((await own.finishConnection(answer)).connection?.providerName).toBe("Calendar");
  expect((await failureOf(own.finishConnection(answer))).code).toBe(Code.NotFound);
});

test("an outside app is sent back only to an address it registered", async () => {
  const auth = clientOf(AuthService, running.origin, await signIn(running.origin));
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
  const elsewhere = { ...params, redirectUri: "https://storyboard.example.attacker.example/callback" };
  const refused = await failureOf(auth.denyAuthorization({ params: elsewhere }));
  expect(refused.code).toBe(Code.InvalidArgument);
});
