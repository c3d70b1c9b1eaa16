import { expect } from "@playwright/test";
import { test } from "./launch.ts";
import { field, openChat, say } from "./open-chat.ts";

test("the agent goes on with what is answered and allowed in its chat, by keyboard too", async () => {
  const { page, log, cloud } = await openChat();
  await say(page, "Ask me something");
  const other = page.getByRole("textbox", { name: "Answer to Who is it for?" });
  await expect(other).toBeVisible({ timeout: 15_000 });
  await expect(page.getByRole("button", { name: "Skip this question" })).toBeEnabled();

  // An answer that doesn't go out stays to be sent again.
  cloud.setFaults({ "SessionService/AnswerQuestion": { code: "failed_precondition", message: "Not now." } });
  await other.focus();
  await page.keyboard.type("Our neighbours");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toContainText("Not now.");
  await expect(other).toHaveText("Our neighbours");
  cloud.setFaults({});
  await page.keyboard.press("Escape");
  await page.keyboard.press("2");
  await expect(log).toContainText("People who don’t, then.", { timeout: 15_000 });
  await expect(field(page)).toBeFocused();

  await say(page, "You have my permission for a command");
  await page.getByRole("button", { name: "Allow" }).press("Enter");
  await expect(log).toContainText("Thank you, that’s done.", { timeout: 15_000 });
});
