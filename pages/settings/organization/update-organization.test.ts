import { expect, test } from "vitest";
import {
  CommandInternet,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { updateOrganization } from "./update-organization.ts";

const running = testCloud();

test("no change takes back another one, whoever made it", async () => {
  const token = await signIn(running.origin);
  connectPage(running.origin, token);
  const organization = running.cloud.state.organizations[0]!;
  const { id: organizationId } = organization;

  // Another admin renames it, after this page has read it.
  const other = clientOf(OrganizationService, running.origin, token);
  await other.updateOrganization({ organizationId, name: "Tidewater Pictures", slug: "pictures" });
  await updateOrganization(organizationId, { commandInternet: CommandInternet.OFF });
  expect(organization).toMatchObject({
    name: "Tidewater Pictures",
    slug: "pictures",
    commandInternet: "off",
  });

  // Not awaited, so it heads the queue: the three changes below wait until it has failed. Its
  // error reaches only its own caller.
  const refused = updateOrganization(organizationId, { slug: "-" });
  await Promise.all([
    expect(refused).rejects.toThrow("A handle has"),
    updateOrganization(organizationId, { name: "Tidewater" }),
    updateOrganization(organizationId, { slug: "tide" }),
    updateOrganization(organizationId, { removeImage: true }),
  ]);
  // The rename went out with the handle "pictures", then the new handle went out with the name
  // "Tidewater", so neither took the other back.
  expect(organization).toMatchObject({ name: "Tidewater", slug: "tide", commandInternet: "off" });
});
