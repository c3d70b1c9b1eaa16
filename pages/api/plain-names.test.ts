/*
 * Sends names and addresses with invisible direction marks through the organization client, one in
 * an answer and one in a request, and expects them without.
 */
import { expect, test } from "vitest";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { organizationClient } from "./clients/organization.ts";

const running = testCloud();

test("a name turns no words beside it, and an address is the same with marks that came along", async () => {
  connectPage(running.origin, await signIn(running.origin));
  const { state } = running.cloud;
  // The marks are put straight into the service's state, so only the answer's way to the page can
  // remove them.
  state.people[1]!.name = "Jonas \u202Eمها\u2069";
  const { id: organizationId } = state.organizations[0]!;
  const { members } = await organizationClient.listMembers({ organizationId });
  expect(members.map(({ name }) => name)).toContain("Jonas مها");

  // Here the stored invitation shows that the request was cleaned.
  await organizationClient.inviteMember({ organizationId, email: "\u202Aada@acme.example\u202C" });
  expect(state.invitations.at(-1)).toMatchObject({ email: "ada@acme.example" });
});
