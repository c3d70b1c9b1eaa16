/*
 * Checks what reaches the composer other than by typing: picked files, a long paste and dictation.
 * The tests follow it into the message or back out of a failure, such as full storage, missing
 * credits, a cut connection or a refused microphone. Faults set on the cloud make a call fail and
 * are cleared before the retry that has to succeed. Reloads and a restart show what is kept when
 * the page goes away.
 */
import { join } from "node:path";
import { expect } from "@playwright/test";
import type { microphone } from "~/stand-ins/desktop/surfaces/microphone.ts";
import { launch, test, wholeBrowser } from "./launch.ts";
import { field, openChat, say } from "./open-chat.ts";

const samples = join(import.meta.dirname, "../packages/samples/files");

test("a picture is attached, outlasts a reload, is sent and seen in the message", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page } = zumo;
  await page.getByText("Tidewater Studio").click();
  const messages = page.getByRole("log", { name: "Messages" });
  await expect(messages).toBeVisible();
  // Only the composer's tiles count, so the number can fall to 0 on sending although the message
  // shows the same picture.
  const tiles = page.locator(".work-composer").getByRole("listitem");

  const picker = page.waitForEvent("filechooser");
  await page.getByRole("button", { name: "Attach files" }).click();
  await (await picker).setFiles([join(samples, "sage-cup.webp"), join(samples, "two-cups.webp")]);
  await expect(page.getByRole("button", { name: /^Remove/ })).toHaveCount(2);
  // The pattern spans the whole text, so “12 attachments” wouldn't pass. The status need only be
  // in the page, seen or not.
  await expect(page.getByRole("status").filter({ hasText: /^2 attachments$/ })).toBeAttached();
  await tiles.first().hover();
  await page.getByRole("button", { name: "Remove two-cups.webp" }).click();
  await expect(tiles).toHaveCount(1);
  // While it uploads, the page asks whether to leave.
  const cup = tiles.getByRole("img", { name: "sage-cup.webp" });
  await expect(cup).toBeVisible();

  await zumo.reload();
  await expect(messages).toBeVisible();
  await expect(cup).toBeVisible();
  // The keys below go to whatever has the focus, so after a reload the field must have it without
  // a click.
  await expect(page.getByRole("textbox", { name: "Instruction for Zumo" })).toBeFocused();
  await page.keyboard.type("Our cup");
  await page.keyboard.press("Enter");
  await expect(tiles).toHaveCount(0);
  const sent = messages.locator("[data-request]", { hasText: "Our cup" });
  await expect(sent).toBeVisible();

  // Reloaded again so that the message is drawn from what was kept, not from what the page still
  // held after sending.
  await zumo.reload();
  const picture = sent.getByRole("button", { name: "Open sage-cup.webp" });
  await expect(picture).toBeVisible();
  // The service's own small picture, in the shape of the file.
  const shown = picture.locator("img").last();
  // An address that begins with http rules out a blob or data URL made in the page.
  await expect(shown).toHaveAttribute("src", /^http/);
  // naturalWidth is 0 until an image has loaded and stays 0 if it fails, hence the poll. More than
  // 100 pixels also rules out a tiny placeholder.
  await expect
    .poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(100);

  await picture.click();
  const panel = page.getByRole("region", { name: "Finder" });
  await expect(panel.getByRole("tab", { name: "sage-cup.webp" })).toBeVisible();
  await picture.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Show in folder" }).click();
  await expect(panel.getByRole("button", { name: "Select sage-cup.webp" })).toBeVisible();
});

test("an upload that fails says why, and is tried again, also while a question waits", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const { page, cloud } = zumo;
  await page.getByText("Tidewater Studio").click();
  await expect(page.getByRole("log", { name: "Messages" })).toBeVisible();
  // The alert is expected to say this in the app's own words, not to repeat the message.
  const full = { code: "resource_exhausted", message: "QUOTA_EXHAUSTED: the organization’s storage is full" };
  cloud.setFaults({ "FileService/BeginUploads": full });
  await say(page, "Ask me something");
  await expect(page.getByRole("button", { name: "Skip this question" })).toBeVisible();

  await field(page).focus();
  // More than a message holds becomes a file.
  await field(page).evaluate((element, text) => {
    // Built inside the page, where these classes exist. The text is 5 × 4000 = 20,000 characters
    // long. A paste event made by a script inserts nothing itself, so what follows is the work of
    // the app's handler; bubbling lets a handler further up hear it too.
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    element.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  }, "word ".repeat(4000));
  const alert = page.getByRole("alert");
  await expect(alert).toContainText("Your storage is full.");
  await expect(field(page)).toHaveText("");
  // Whoever puts the question away finds it again beside the notice.
  await page.locator(".work-ask-sheet").getByRole("button", { name: "Close" }).click();
  await expect(page.getByRole("button", { name: "Zumo needs you" })).toBeVisible();
  // Cleared before the retry, which would otherwise meet the same full storage.
  cloud.setFaults({});
  await alert.getByRole("button", { name: "Upload again" }).click();
  await expect(page.getByRole("button", { name: "Remove Pasted text.txt" })).toBeVisible();
  await expect(alert).toHaveCount(0);
});

test("what is dictated is written, and sent when asked to", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example", environment: wholeBrowser });
  const { page } = zumo;
  await page.getByText("Tidewater Studio").click();
  const messages = page.getByRole("log", { name: "Messages" });
  await expect(messages).toBeVisible();

  await page.getByRole("button", { name: "Dictate" }).click();
  await expect(page.locator(".work-composer canvas")).toBeVisible();
  // Gives the recording a second and a half of sound to transcribe.
  await page.waitForTimeout(1500);
  await page.getByRole("button", { name: "Stop dictation" }).click();
  // Waits for the transcript, because innerText on the next line reads at once and could return an
  // empty string.
  await expect(field(page)).not.toHaveText("");
  const words = await field(page).innerText();

  await page.getByRole("button", { name: "Dictate" }).click();
  await expect(page.locator(".work-composer canvas")).toBeVisible();
  await page.waitForTimeout(1500);
  await page.getByRole("button", { name: "Send dictation" }).click();
  // The first dictation was still in the field, so the second is added after a space and both go
  // out as one message. If each gave “Slower.”, it would read “Slower. Slower.”
  await expect(messages).toContainText(`${words} ${words}`);
  await expect(field(page)).toHaveText("");

  // Whoever has no credits for it buys some right there, which doesn't send what they wrote.
  const headers = { "x-zumo-error-code": "insufficient_funds" };
  // The header carries the reason, which the general code failed_precondition doesn't tell.
  zumo.cloud.setFaults({ "SessionService/TranscribeDictation": { code: "failed_precondition", headers } });
  await page.getByRole("button", { name: "Dictate" }).click();
  // Whoever stops before anything is recorded has nothing to transcribe.
  await expect(page.locator(".work-composer canvas")).toBeVisible();
  await page.getByRole("button", { name: "Stop dictation" }).click();
  const buy = page.getByRole("alert").getByRole("button", { name: "Buy credits" });
  await expect(buy).toBeVisible();
  // Written before going to pay, so that the last check can tell that starting a payment and
  // cancelling it neither sends nor clears the text.
  await field(page).fill("Not yet");
  await buy.click();
  await page.getByRole("button", { name: "Continue to payment" }).click();
  await expect(page.getByText("Waiting for your payment")).toBeVisible();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect(field(page)).toHaveText("Not yet");
});

test("what was dictated without a network is there after a restart, and is sent only by hand", async () => {
  const zumo = await openChat({ environment: wholeBrowser });
  // The call breaks off instead of being answered with an error code, as it would without a
  // network.
  zumo.cloud.setFaults({ "SessionService/TranscribeDictation": { cut: true } });
  await zumo.page.getByRole("button", { name: "Dictate" }).click();
  await expect(zumo.page.locator(".work-composer canvas")).toBeVisible();
  await zumo.page.waitForTimeout(1500);
  await zumo.page.getByRole("button", { name: "Send dictation" }).click();
  // A function, because a locator stays tied to the page it was made from, and after the restart
  // zumo.page has to be read anew.
  const again = () => zumo.page.getByRole("button", { name: "Transcribe again" });
  await expect(again()).toBeVisible();

  await zumo.restart();
  await zumo.page.getByText("Tidewater Studio").click();
  await expect(again()).toBeVisible();
  zumo.cloud.setFaults({});
  await again().click();
  // Sending was asked for before the connection broke, yet the words now stop in the field and
  // wait for the person.
  await expect(field(zumo.page)).toHaveText("Make the opening shot a little slower.");
  await expect(again()).toBeHidden();
});

test("the first dictation waits for the Mac’s own question, and who refuses it is told so", async () => {
  test.skip(process.platform === "darwin", "a person's own Mac can't be answered by a test");
  const { app, page } = await launch({ signedInAs: "maya@tidewater.example", environment: wholeBrowser });
  // Runs in Electron's main process and keeps a handle to the object there, so later calls change
  // and read that same object; a plain evaluate would give back a copy. The cast is needed because
  // Electron's own types have no microphone on systemPreferences.
  const mac = await app.evaluateHandle(
    ({ systemPreferences }) =>
      (systemPreferences as unknown as { readonly microphone: typeof microphone }).microphone,
  );
  await page.getByText("Tidewater Studio").click();
  const dictate = page.getByRole("button", { name: "Dictate" });
  const level = page.locator(".work-composer canvas");

  await mac.evaluate((own) => void (own.access = "not-determined"));
  await dictate.click();
  // The request has to be waiting before the level is checked: right after the click the level
  // would be hidden anyway, and the check would prove nothing.
  await expect.poll(() => mac.evaluate((own) => own.waiting.length)).toBe(1);
  await expect(level).toBeHidden();
  await mac.evaluate((own) => own.answer(true));
  await expect(level).toBeVisible();
  // Ends this recording, so that the next click on Dictate starts afresh under the changed access.
  await page.getByRole("button", { name: "Cancel dictation" }).click();

  // Once access is denied macOS doesn't ask again, so the app has to explain it itself.
  await mac.evaluate((own) => void (own.access = "denied"));
  await dictate.click();
  const told = page.getByText("Allow Zumo to use the microphone");
  await expect(told).toBeVisible();
  // The notice itself looks whether it still holds.
  await page.evaluate(() => navigator.permissions.query({ name: "microphone" }));
  await expect(told).toBeVisible();
});
