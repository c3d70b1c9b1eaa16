/*
 * Two tests walk through what a task leaves behind, first in the panel beside the chat and then in
 * the chat itself. Both send a message, press Allow and wait for the agent's answer before they
 * open a result. They run as one long path: the open tab, the closed panel and the saved picture
 * carry over from step to step, so a step moved or left out changes what later ones find. Reloads
 * in between show what outlasts the page.
 */
import { expect } from "@playwright/test";
import { test } from "./launch.ts";
import { field, openChat, openTaskPage, say, taskLine } from "./open-chat.ts";

test("everything that a task made is looked through beside the chat, compared with its earlier saves and taken along", async () => {
  const { page, reload } = await openChat();
  // The click waits for the Allow button to turn up, so this suits only messages that make the
  // agent ask first; with others it would wait until the test times out.
  const write = async (text: string) => {
    await say(page, text);
    await page.getByRole("button", { name: "Allow", exact: true }).click();
  };
  await write("Make the opening");
  const chat = page.getByRole("log", { name: "Messages" });
  await expect(chat).toContainText("The opening is ready");

  await chat.getByRole("button", { name: "Open Evening light" }).click();
  const panel = page.getByRole("region", { name: "Finder" });
  const tabs = panel.getByRole("tablist", { name: "What this task made" });
  // A locator is looked up anew at every use, so this one follows the selected tab through the
  // clicks, keys and reloads below.
  const shown = tabs.getByRole("tab", { selected: true });
  await expect(shown).toHaveText("Evening light");
  await expect(panel.getByRole("application", { name: "Evening light" }).getByRole("img")).toBeVisible();
  await panel.getByRole("button", { name: "Show info" }).click();
  const details = panel.getByRole("complementary", { name: "Details" });
  await expect(details).toContainText(/Cost20.credits/);
  await details.getByRole("button", { name: "Morning light.png" }).click();
  await expect(shown).toHaveText("Morning light");
  await panel.getByRole("button", { name: "Hide info" }).click();

  // The grid leads from one to another, and the address keeps what was chosen.
  await panel.getByRole("button", { name: "All results" }).click();
  const grid = panel.getByRole("group", { name: "All results" });
  await expect(grid.getByRole("button", { name: "Morning light" })).toBeFocused();
  await page.keyboard.press("End");
  // A key press doesn't wait for a button to be ready as a click does, so Space must not be sent
  // before this one is enabled.
  await expect(grid.getByRole("button", { name: "Play Melody" })).toBeEnabled();
  await page.keyboard.press("Space");
  await expect(grid.getByRole("button", { name: "Pause Melody" })).toBeVisible();
  await page.keyboard.press("Home");
  // From the first tile, one step to the right has to land on Opening, so this leans on the order
  // of the grid.
  await page.keyboard.press("ArrowRight");
  await page.keyboard.press("Enter");
  await expect(shown).toHaveText("Opening");
  // The viewer's keys also work from its tabs.
  await page.keyboard.press("f");
  await expect(panel.getByRole("button", { name: "Show chat beside" })).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(panel.getByRole("button", { name: "Expand" })).toBeVisible();
  await expect(panel.getByRole("application", { name: "Opening" })).toHaveAccessibleDescription(
    /Space plays/,
  );
  await reload();
  await expect(shown).toHaveText("Opening");

  // A panel that was closed stays closed.
  const finder = page.getByRole("button", { name: "Finder", exact: true });
  await finder.click();
  await expect(panel).toHaveCount(0);
  await reload();
  // The chat has to be there before the panel's absence is checked: on a page that is still
  // loading, a count of 0 would pass without proving anything.
  await expect(chat).toContainText("The opening is ready");
  await expect(finder).toHaveAttribute("aria-pressed", "false");
  await expect(panel).toHaveCount(0);
  // It opens again with what it showed.
  await finder.click();
  await expect(shown).toHaveText("Opening");
  await finder.click();

  // On its own page, the task saves a picture over itself; the earlier one can still be looked at.
  const line = taskLine(chat, "Opening of the spring film");
  await line.getByRole("button", { name: "Opening of the spring film" }).click();
  await openTaskPage(page, line);
  const vase = chat.getByRole("button", { name: /^Vase/ });
  await vase.scrollIntoViewIfNeeded();
  await expect(vase).toContainText("3D");
  const film = chat.getByRole("button", { name: /^The sage cup, close/ });
  await film.scrollIntoViewIfNeeded();
  // A readyState of 2 means that the frame at the current position has been loaded, so the film
  // has a picture to show; 0 and 1 mean nothing yet, or just its metadata.
  const frame = () => film.locator("video").evaluate((one: HTMLVideoElement) => one.readyState);
  await expect.poll(frame).toBeGreaterThanOrEqual(2);
  await write("A little warmer");
  await expect(chat).toContainText("It’s warmer now");
  await chat
    .getByRole("button", { name: /^Three glazes/ })
    .last()
    .click();
  const results = page.getByRole("region", { name: "Results" });
  const picture = results.getByRole("application", { name: "Three glazes" }).getByRole("img");
  await expect(picture).toBeVisible();
  // Both saves go by the same name, so the address of the image is what tells them apart. It has
  // to be read before another save is chosen.
  const newest = await picture.getAttribute("src");
  await results.getByRole("button", { name: "Earlier saves, showing Latest" }).click();
  await page.getByRole("menuitemradio").last().click();
  await expect(picture).not.toHaveAttribute("src", newest!);
});

test("a poster that was changed later stays in the chat as it was made, and can be taken along", async () => {
  const { page, log, reload } = await openChat();
  await say(page, "Make posters");
  const allow = page.getByRole("button", { name: "Allow", exact: true });
  await allow.click();
  await expect(log).toContainText("Your posters are ready");

  // The name must match exactly, as a poster that was changed later carries a longer one that
  // starts the same way.
  const first = log.getByRole("button", { name: "Open Morning light", exact: true });
  await first.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Add to chat" }).click();
  const attached = page.getByRole("list", { name: "Attachments" }).getByRole("listitem");
  await expect(attached).toHaveCount(1);
  await log.getByRole("button", { name: "Open Three glazes" }).dragTo(field(page));
  await expect(attached).toHaveCount(2);

  const line = taskLine(log, "Three posters for Kiln & Co");
  await line.getByRole("button", { name: "Three posters for Kiln & Co" }).click();
  await openTaskPage(page, line);
  await say(page, "A little warmer");
  await allow.click();
  await expect(log).toContainText("It’s warmer now");
  await page.getByRole("link", { name: "Zumo" }).first().click();
  // Reloading before the chat is back could load the task's page again.
  await expect(page.getByRole("region", { name: "Chat with Zumo", exact: true })).toBeVisible();
  await reload();
  await expect(log.getByRole("button", { name: /^Open Out of the kiln/ })).toHaveCount(2);
  await log.evaluate((list) => list.scrollTo(0, 0));
  const changed = log.getByRole("button", { name: "Open Out of the kiln, updated since" });
  const shape = await changed.boundingBox();
  // The card keeps an upright shape: 300 wide and 400 high passes, a square doesn't. A card that
  // isn't visible has no box, and the test fails here as well.
  expect(shape!.height).toBeGreaterThan(shape!.width);
  await expect(log.getByRole("button", { name: "Download all" })).toBeVisible();
  await changed.click();
  await page.getByRole("button", { name: "Show info" }).click();
  await expect(page.getByRole("complementary", { name: "Details" })).toContainText("Updated since this turn");

  // What the chat's agent has changed itself since is no result of the task any more.
  await say(page, "A little warmer");
  await allow.click();
  const told = log.getByText("It’s warmer now").last();
  await told.getByRole("button", { name: "Out of the kiln.png" }).click();
  const panel = page.getByRole("region", { name: "Finder" });
  await expect(panel.getByRole("tab", { name: "Out of the kiln.png", selected: true })).toBeVisible();
});
