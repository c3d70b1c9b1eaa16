/*
 * Follows a visitor from the documentation to the form for large teams, and checks that an
 * incomplete or an offline attempt sends nothing and that a double click sends one inquiry. What
 * arrived is read directly from the played cloud.
 */
import { expect } from "@playwright/test";
import { launch, test } from "./launch.ts";

test("somebody reads the documentation, and asks for a plan for a large team", async () => {
  const { page, cloud } = await launch();
  // As an ordinary link to the site would.
  await page.evaluate(() => location.assign("/docs"));
  await page.getByRole("link", { name: "Invite your team" }).first().click();
  await page.getByRole("link", { name: "Leave an organization" }).click();
  const section = page.getByRole("heading", { name: "Leave an organization" });
  await expect(section).toBeInViewport();
  // It comes to stand below the bar that stays at the top.
  const bar = await page.getByRole("banner").boundingBox();
  // Polls because the page may still be scrolling. The bar begins at the top, so a heading whose
  // top lies further down than the bar's height isn't covered by it.
  await expect.poll(async () => (await section.boundingBox())!.y).toBeGreaterThan(bar!.height);

  await page.getByRole("link", { name: "Enterprise plan" }).click();
  await page.getByLabel("First name").fill("Ana");
  await page.getByLabel("Last name").fill("Reyes");
  await page.getByLabel("Work email").fill("ana@studio.example");
  await page.getByLabel("Company").fill("Studio Reyes");
  await page.getByLabel("What would you like to do").fill("Films for forty brands.");
  const submit = page.getByRole("button", { name: "Submit" });
  await submit.click();
  // The button must stay usable after the refused attempt. The second argument is only the message
  // shown if this check fails.
  await expect(submit, "a team size is missing").toBeEnabled();
  expect(cloud.cloud.state.inquiries).toEqual([]);
  await page.getByRole("combobox", { name: "Team size" }).click();
  await page.getByRole("option", { name: "201+" }).click();

  await page.context().setOffline(true);
  await submit.click();
  await expect(page.getByRole("alert")).toHaveText("You’re offline. Check your connection and try again.");
  await page.context().setOffline(false);
  await submit.dblclick();
  await expect(page.getByRole("status").getByText("Thanks for reaching out.")).toBeVisible();
  await expect(page.getByRole("button", { name: "Message sent" })).toBeDisabled();
  // The array also fixes the number: neither the attempt made offline nor the second click may add
  // another inquiry.
  expect(cloud.cloud.state.inquiries).toMatchObject([
    { email: "ana@studio.example", firstName: "Ana", company: "Studio Reyes", teamSize: "201+" },
  ]);
});
