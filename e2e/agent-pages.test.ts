import { expect, type Page } from "@playwright/test";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";

/** What the agent made, two frames deep. */
const agentPage = (page: Page, title: string) =>
  page.frameLocator(`iframe[title^="${title}"]`).last().frameLocator("iframe");

test("a question is answered in a page, and stays in the log as it was answered", async () => {
  const { page, log } = await openChat();
  await say(page, "Ask me in a page");
  const tone = agentPage(page, "Tone of the film");
  await tone.getByRole("button", { name: "Playful" }).click({ timeout: 20_000 });
  await tone.getByRole("slider").press("End");
  await tone.getByRole("button", { name: "Use this tone" }).click();
  await expect(log).toContainText("Playful it is, with 24 cuts a minute.", { timeout: 20_000 });
  await expect(log).toContainText("Answered");
  await expect(tone.getByRole("button", { name: "Playful", pressed: true })).toBeDisabled();
});
