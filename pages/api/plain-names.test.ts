import { expect, test } from "vitest";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { organizationClient } from "./clients/organization.ts";

const running = testCloud();

test("a name turns no words beside it", async () => {
  connectPage(running.origin, await signIn(running.origin));
  const [{ id: organizationId } = { id: "" }] = (await organizationClient.listOrganizations({}))
    .organizations;
  await organizationClient.updateProfile({ organizationId, name: "Maya \u202Eمها\u2069" });
  const { members } = await organizationClient.listMembers({ organizationId });
  expect(members.map(({ name }) => name)).toContain("Maya مها");
});
