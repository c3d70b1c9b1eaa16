/*
 * The tests follow a sign-in, half-written text and an open file through restarts, a crash, a kill
 * and a change of person, looking past the page at what lies on disk and in memory. They bring
 * about the event and then check what the next page shows. The helpers at the end do the looking:
 * one reads the texts in the browser's database, one takes a heap snapshot, one searches the files
 * of a folder. Saving and clearing may happen some time after the action, so the disk is polled
 * before a test goes on.
 */
import { once } from "node:events";
import { readdir, readFile } from "node:fs/promises";
import { join } from "node:path";
import { expect, type Page } from "@playwright/test";
import { cutStreams } from "./cut-streams.ts";
import { launch, test, wholeBrowser } from "./launch.ts";
import { field, openChat } from "./open-chat.ts";
import { openFinder } from "./open-files.ts";
import { signInByCode } from "./sign-in.ts";

test("a session found in the clear is sealed, and its token lies nowhere else", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example" });
  const kept = async () => [
    ...(await filesWith(zumo.token, zumo.data)),
    ...(await filesWith(zumo.token, zumo.logs)),
  ];
  // Sealing may not be done at the moment the app is up, so the folders are searched again and
  // again until no file holds the token. The restart then shows that the sealed session still
  // signs the person in.
  await expect.poll(kept).toEqual([]);
  await zumo.restart();
  await expect(zumo.page).not.toHaveURL(/login/);
  await expect(zumo.page.getByText("maya@tidewater.example")).toBeVisible();
  const memory = await memoryOf(zumo.page);
  // The email address is on the page, so the snapshot must contain it. Without this check, an
  // empty snapshot would pass the next one.
  expect(memory.includes("maya@tidewater.example")).toBe(true);
  expect(memory.includes(zumo.token)).toBe(false);
  expect(await kept()).toEqual([]);
});

test("where the keychain refuses this edition, people stay signed in nonetheless", async () => {
  test.skip(process.platform === "darwin", "a person's own keychain opens");
  // No folder for keys can be made there.
  const zumo = await launch({ environment: { STAND_IN_KEYCHAIN: "/dev/null/keychain" } });
  await signInByCode(zumo, "maya@tidewater.example");
  await zumo.restart();
  await expect(zumo.page).not.toHaveURL(/login/);
});

test("whoever signs in next finds nothing of what the last person was writing and attaching", async () => {
  const zumo = await openChat({ environment: wholeBrowser });
  const { cloud } = zumo;
  const failure = () => zumo.page.getByRole("alert").filter({ hasText: "Upload again" });
  const signOut = async (): Promise<void> => {
    await zumo.page.getByRole("button", { name: "Account menu" }).click();
    await zumo.page.getByRole("menuitem", { name: "Sign out" }).click();
    await expect(zumo.page).toHaveURL(/login/);
    // The service lets people wait between two codes.
    cloud.cloud.state.codes = [];
  };
  await zumo.page.keyboard.type("Maya’s own words");
  cloud.setFaults({ "FileService/BeginUploads": { code: "invalid_argument" } });
  // The wait for the file chooser starts before the click that opens it, or the event could go by
  // unheard.
  const picker = zumo.page.waitForEvent("filechooser");
  await zumo.page.getByRole("button", { name: "Attach files" }).click();
  await (await picker).setFiles({ name: "plan.txt", mimeType: "text/plain", buffer: Buffer.from("Glaze") });
  await expect(failure()).toBeVisible();
  cloud.setFaults({});

  // This has to be read while the first person is signed in, as it is put back further down under
  // the second.
  const maya = await zumo.page.evaluate(() => localStorage.getItem("zumo.person"));
  await signOut();
  await signInByCode(zumo, "jonas@tidewater.example");
  await expect(field(zumo.page)).toBeFocused();
  await expect(failure()).toHaveCount(0);
  await expect(zumo.page.getByRole("list", { name: "Attachments" })).toHaveCount(0);
  await expect(field(zumo.page)).toHaveText("");
  await zumo.page.keyboard.type("Jonas’s own words");

  // After a crash, the page's storage still names the person before: the browser writes it late.
  await expect.poll(() => wordsOnDisk(zumo.page)).toContain("Jonas’s own words");
  await zumo.page.evaluate((person) => localStorage.setItem("zumo.person", person!), maya);
  await zumo.reload();
  await expect(field(zumo.page)).toHaveText("Jonas’s own words");

  // After a restart, nothing of the chat is loaded when the next person signs in.
  await signOut();
  await zumo.restart();
  await signInByCode(zumo, "priya@tidewater.example");
  await expect(field(zumo.page)).toBeFocused();
  await expect.poll(() => wordsOnDisk(zumo.page)).not.toContain("Jonas’s own words");
  await expect(field(zumo.page)).toHaveText("");
});

test("who was signed out elsewhere signs in again, and goes on where they were", async () => {
  const zumo = await openChat();
  const { page, cloud } = zumo;
  await page.getByRole("button", { name: "Finder", exact: true }).click();
  await field(page).focus();
  await page.keyboard.type("Half a message");
  // The service forgets the sign-ins before the open streams are cut, so a page that connects
  // again is no longer known and has to go to the login.
  Object.assign(cloud.cloud.state, { signIns: [], codes: [] });
  cloud.cloud.changed("sign-ins");
  await cutStreams(cloud.origin);
  await expect(page).toHaveURL(/login/);
  await signInByCode(zumo, "maya@tidewater.example");
  await page.getByRole("button", { name: /^Tidewater Studio/ }).click();
  await expect(page.getByRole("region", { name: "Finder" })).toBeVisible();
  await expect(field(page)).toHaveText("Half a message");
});

test("half a message outlives the app, also when that is killed and starts again at once", async () => {
  const zumo = await openChat({ environment: wholeBrowser });
  await zumo.page.keyboard.type("Half a message");
  // Whole entries are compared, so a save of just "Half a" doesn't end the wait. Killed earlier,
  // the app might not have written the full text.
  await expect.poll(() => wordsOnDisk(zumo.page)).toContain("Half a message");
  // Listening starts before the kill, so the exit can't be missed. SIGKILL gives the app no chance
  // to save on its way out.
  const ended = once(zumo.app.process(), "exit");
  process.kill(await zumo.app.evaluate(() => process.pid), "SIGKILL");
  await ended;
  await zumo.restart();
  await zumo.page.getByText("Tidewater Studio").click();
  await expect(field(zumo.page)).toHaveText("Half a message");
});

test("a file that was open opens by itself after the next start, unless the page died with it", async () => {
  const zumo = await launch({ signedInAs: "maya@tidewater.example", environment: wholeBrowser });
  const tab = (name: string) => zumo.page.getByRole("tab", { name });
  await zumo.page.getByText("Tidewater Studio").click();
  const { item } = await openFinder(zumo.page);
  await item("Zumo").dblclick();
  await item("MEMORY.md").dblclick();
  await expect(tab("MEMORY.md")).toHaveAttribute("aria-selected", "true");
  const devtools = await zumo.page.context().newCDPSession(zumo.page);
  // A crashed page may not answer this command, so nothing waits for it and its failure is
  // swallowed. The second connection in the log tells that the page has come back.
  void devtools.send("Page.crash").catch(() => {});
  await expect
    .poll(() => zumo.log("engine").filter(({ event }) => event === "page:connected"))
    .toHaveLength(2);

  await zumo.restart();
  await zumo.page.getByText("Tidewater Studio").click();
  await expect(tab("Finder")).toHaveAttribute("aria-selected", "true");
  await tab("MEMORY.md").click();
  await expect(tab("MEMORY.md")).toHaveAttribute("aria-selected", "true");
  await zumo.restart();
  await zumo.page.getByText("Tidewater Studio").click();
  await expect(tab("MEMORY.md")).toHaveAttribute("aria-selected", "true");
});

/** The half-written texts that outlive the window. */
function wordsOnDisk(page: Page): Promise<readonly unknown[]> {
  return page.evaluate(
    () =>
      new Promise((resolve, reject) => {
        const opening = indexedDB.open("zumo.unsent", 1);
        opening.addEventListener("error", reject);
        opening.addEventListener("success", () => {
          const texts = opening.result.transaction("texts").objectStore("texts").getAll();
          texts.addEventListener("success", () => resolve(texts.result as readonly unknown[]));
          // Closing here doesn't cut the reading short: the database waits for the running
          // transaction, so getAll still delivers. A connection left open could block a later
          // upgrade or removal of the database.
          opening.result.close();
        });
      }),
  );
}

/** Every text that the page's scripts hold, and what the page keeps beyond them. */
async function memoryOf(page: Page): Promise<string> {
  const kept = await page.evaluate(() => JSON.stringify([localStorage, sessionStorage, document.cookie]));
  const devtools = await page.context().newCDPSession(page);
  const pieces = [kept];
  devtools.on("HeapProfiler.addHeapSnapshotChunk", ({ chunk }) => pieces.push(chunk));
  await devtools.send("HeapProfiler.takeHeapSnapshot");
  // Joined without a gap, a text that was cut between two chunks is found whole.
  return pieces.join("");
}

/**
 * Lists the files below a folder whose bytes contain the text. Raw bytes are searched, so binary
 * files and plain logs are treated alike, and a file that can't be read counts as not containing
 * it.
 */
async function filesWith(text: string, folder: string): Promise<readonly string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const paths = entries.filter((entry) => entry.isFile()).map((entry) => join(entry.parentPath, entry.name));
  const found = await Promise.all(
    // The browser may remove a file of its own meanwhile.
    paths.map((path) =>
      readFile(path).then(
        (bytes) => bytes.includes(text),
        () => false,
      ),
    ),
  );
  // The answers keep the order of the paths: for a, b, c with false, true, false, b is left.
  return paths.filter((_, index) => found[index]);
}
