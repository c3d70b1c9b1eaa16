/*
 * Drives the chat from end to end to check how people answer what the agent asks: questions,
 * permission for a command, a confirmation from a page it made, and picks with prices or sounds.
 * The sentence sent with say decides what comes back, and the log shows what the answer led to.
 * Steps of a test share one page, so each has to leave the chat free for the next.
 */
import { expect, type Locator } from "@playwright/test";
import { agentPage, isReady } from "./agent-page.ts";
import { hasPlayed } from "./has-played.ts";
import { test } from "./launch.ts";
import { field, openChat, say } from "./open-chat.ts";
import { press } from "./press.ts";

test("the agent goes on with what is answered and allowed in its chat, by keyboard too", async () => {
  const { page, log, cloud } = await openChat();
  await say(page, "Ask me something");
  const other = page.getByRole("textbox", { name: "Answer to Who is it for?" });
  await expect(other).toBeVisible();
  // Once this is enabled the question takes input; without the wait, the click and keys below
  // could be lost.
  await expect(page.getByRole("button", { name: "Skip this question" })).toBeEnabled();

  // An answer that doesn't go out stays to be sent again.
  cloud.setFaults({ "SessionService/AnswerQuestion": { code: "failed_precondition", message: "Not now." } });
  // For its first moment a question takes nothing, so that nobody answers what they haven't read.
  await other.click();
  await page.keyboard.type("Our neighbours");
  await page.keyboard.press("Enter");
  await expect(page.getByRole("alert")).toContainText("Not now.");
  await expect(other).toHaveText("Our neighbours");
  cloud.setFaults({});
  // Escape leaves the text box, so that the 2 picks the second choice instead of being typed after
  // “Our neighbours”.
  await page.keyboard.press("Escape");
  await page.keyboard.press("2");
  await expect(log).toContainText("People who don’t, then.");
  await expect(field(page)).toBeFocused();

  await say(page, "You have my permission for a command");
  const allow = page.getByRole("button", { name: "Allow" });
  // For a moment it takes nothing that was meant for something else.
  await press(allow, "Enter");
  await expect(log).toContainText("Thank you, that’s done.");

  // What goes away hands the keys on, and what ends late leaves them to whoever types.
  await say(page, "Ask me something");
  // Names match by substring unless exact is set.
  const close = page.getByRole("button", { name: "Close", exact: true });
  await press(close, "Enter");
  await expect(field(page)).toBeFocused();
  await press(page.getByRole("button", { name: /needs you/ }), "Enter");

  // The held answer stays under way while the search opens, and clearing the faults lets it
  // finish. If its end moved the focus, “kiln” would land outside the search.
  cloud.setFaults({ "SessionService/AnswerQuestion": { held: true } });
  const choice = page.getByRole("button", { name: "Both" });
  await press(choice, "Enter");
  await page.keyboard.press("Meta+K");
  const search = page.getByRole("combobox", { name: "Search Zumo" });
  await expect(search).toBeFocused();
  cloud.setFaults({});
  // A role isn't found behind a dialog.
  await expect(page.locator("[role=log]")).toContainText("Both, then.");
  await page.keyboard.type("kiln");
  await expect(search).toHaveValue("kiln");
});

test("what people are to allow hides nothing, and says which page asks", async () => {
  const { page, log } = await openChat();
  await say(page, "I give permission for something hidden");
  // U+202E is invisible and reverses the text after it, so a command could read differently from
  // what it runs. The app has to show a picture by this name to give it away.
  const marks = (part: Locator) => part.getByRole("img", { name: "Hidden sign U+202E" });
  await expect(marks(page.getByRole("region", { name: "Run this command?" }))).toBeVisible();
  await press(page.getByRole("button", { name: "Allow" }), "Enter");
  await expect(marks(log.getByText(/^Allowed/))).toBeVisible();

  await say(page, "Make me a brief");
  const brief = agentPage(page, "Film brief");
  await isReady(brief.getByLabel("What is it called?"));
  await brief
    .locator("body")
    .evaluate((body) =>
      body.insertAdjacentHTML(
        "afterbegin",
        `<button onclick="zumo.confirm('Log \u202Etuo?')">Go on</button>`,
      ),
    );
  await brief.getByRole("button", { name: "Go on" }).click();
  // Looked for on the app's page, not inside the brief, since the app itself shows the question.
  const dialog = page.getByRole("dialog");
  await expect(marks(dialog)).toBeVisible();
  await expect(dialog).toContainText("The page “Film brief” asks this.");
});

test("words take back a paid pick, and a sound is heard before it is chosen", async () => {
  const { page, log } = await openChat();
  await say(page, "Ask me with prices");
  await page.getByRole("radio", { name: /^One new picture/ }).click();
  await expect(page.getByRole("button", { name: "Generate One new picture for 40 credits" })).toBeVisible();
  await page.getByRole("textbox", { name: /^Answer to/ }).focus();
  await page.keyboard.type("Something from last year");
  // No radio may stay checked, or Enter could go for the 40-credit picture instead of sending the
  // words.
  await expect(page.getByRole("radio", { checked: true })).toHaveCount(0);
  await page.keyboard.press("Enter");
  await expect(log).toContainText("Something from last year, then.");

  await say(page, "Ask me with sounds");
  for (const melody of ["Rising melody", "Falling melody"]) {
    await page.getByRole("button", { name: `Open ${melody}` }).click();
    await hasPlayed(page.getByRole("application", { name: `${melody}.wav` }));
  }
});
