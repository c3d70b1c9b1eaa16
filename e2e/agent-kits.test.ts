import { expect } from "@playwright/test";
import { agentPage, isReady } from "./agent-page.ts";
import { test } from "./launch.ts";
import { openChat, say } from "./open-chat.ts";

test("a page built with the app's controls reckons the price as pieces are picked, and sends the choice", async () => {
  const { page, log } = await openChat();
  await say(page, "Plan the launch with me");
  const plan = agentPage(page, "Launch plan");
  // While the agent still looks the page over, nothing can be sent from it.
  await isReady(plan.getByRole("button", { name: /^Make these.*500 credits/ }));
  await plan.getByText("Shop page").click();
  await plan.getByRole("checkbox", { name: "Film" }).press("Space");
  await plan.getByRole("button", { name: /^Make these.*320 credits/ }).click();
  await expect(log).toContainText("I’ll begin with Three posters and Shop page.");
});
