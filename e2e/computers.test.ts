/*
 * Enrols a computer for one person directly through the service's API, shares it with a colleague
 * in the app's dialog, and then starts a second app signed in as that colleague to see it listed.
 * Both apps use one cloud, which is how the share travels from the first to the second.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { expect } from "@playwright/test";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf } from "~/stand-ins/cloud/testing/client.ts";
import { launch, test } from "./launch.ts";
import { openComputers } from "./set-up-mac.ts";

test("the owner of a Mac lets a colleague use it, who then finds it among their computers", async () => {
  const maya = await launch({ signedInAs: "maya@tidewater.example" });
  // No real machine stands behind the entry: the identifier and the hash are random, and the name
  // alone is used to find it later.
  await clientOf(ComputerService, maya.cloud.origin, maya.token).enrollLocalComputer({
    workspaceId: sampleWorkspaces[0].id,
    computerId: randomUUID(),
    name: "Render Mac",
    bootstrapSha256: randomBytes(32),
    rekey: true,
  });
  const { page } = maya;
  await openComputers(page);
  const mac = page.getByRole("article").filter({ hasText: "Render Mac" });
  await expect(mac).toContainText("Apple silicon · Only you");
  // The Mac that runs the app has a region of its own, apart from the enrolled one.
  await expect(page.getByRole("region", { name: "This Mac" })).toContainText("Can’t run commands");

  await mac.getByRole("button", { name: "Share…" }).click();
  const dialog = page.getByRole("dialog", { name: "Share Render Mac" });
  // The owner isn't offered a switch for themselves.
  await expect(dialog.getByRole("switch", { name: "Maya Okafor" })).toBeHidden();
  await dialog.getByRole("switch", { name: "Jonas Lindqvist" }).click();
  // Both states are awaited before the dialog is closed, so the count below is read after the
  // switch has settled.
  await expect(dialog.getByRole("switch", { name: "Jonas Lindqvist" })).toBeEnabled();
  await expect(dialog.getByRole("switch", { name: "Jonas Lindqvist" })).toBeChecked();
  await page.keyboard.press("Escape");
  await expect(mac).toContainText("Shared with 1 person");

  const { page: shared } = await launch({ signedInAs: "jonas@tidewater.example", service: maya.cloud });
  await openComputers(shared);
  await expect(shared.getByRole("heading", { name: "Shared with you" })).toBeVisible();
  await expect(shared.getByRole("article").filter({ hasText: "Render Mac" })).toContainText("Maya Okafor");
});
