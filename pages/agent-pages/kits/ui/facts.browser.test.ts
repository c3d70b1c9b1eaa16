/*
 * Checks in a real layout which facts a line hides as its box narrows, and that they return when
 * it widens.
 */
import { expect, test } from "vitest";
import { openKitPage } from "../testing/kit-page.ts";

test("a fact line leaves out its least important facts first, and brings them back", async () => {
  const { kit, part } = await openKitPage('<div id="box" style="width:600px"><p class="zk-meta"></p></div>');
  const line = part(".zk-meta");
  line.innerHTML = kit.metaSpans(["Reel of the long table", "1080×1920", "MP4", "Draft", "12 s"]);
  const shown = () =>
    [...line.children].filter((fact) => !(fact as HTMLElement).hidden).map((fact) => fact.textContent);
  await expect.poll(shown).toEqual(["Reel of the long table", "1080×1920", "MP4", "Draft", "12\u00a0s"]);

  part("#box").style.width = "210px";
  // The size has priority 3 and goes first. MP4 and Draft share priority 2, and of equals the
  // later one goes.
  await expect.poll(shown).toEqual(["Reel of the long table", "MP4", "12\u00a0s"]);
  part("#box").style.width = "40px";
  await expect.poll(shown).toEqual(["Reel of the long table"]);
  part("#box").style.width = "600px";
  await expect.poll(shown).toHaveLength(5);
});
