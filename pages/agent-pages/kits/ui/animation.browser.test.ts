/*
 * Drives the UI kit in a browser page and judges its motion by what the page shows. Each test
 * opens its own page with openKitPage, calls the kit, checks what holds straight after the call,
 * then waits with expect.poll or kit.settle for the state in which the motion ends. The order
 * matters: an expectation right behind a call describes the start of a change, so an await put
 * before it would test something else.
 */
import { expect, test } from "vitest";
import { openKitPage } from "../testing/kit-page.ts";

test("a state mark that changes three times on the way ends with the last", async () => {
  const { kit, part } = await openKitPage('<span class="zk-state" data-state="queued"></span>');
  const mark = part(".zk-state");
  kit.setState(mark, "working");
  kit.setState(mark, "needs");
  kit.setState(mark, "done", 0.5);
  // Nothing is awaited since the three calls, so the mark still shows the state from its markup.
  expect(mark.dataset["state"]).toBe("queued");
  await expect.poll(() => mark.dataset["state"]).toBe("done");
  await kit.settle(mark);
  kit.setState(mark, "working");
  await kit.settle(mark);
  expect(mark.dataset["state"]).toBe("working");
});

test("words take the place of others, and the same words change nothing", async () => {
  const { kit, part } = await openKitPage("<p>Reading</p>");
  const line = part("p");
  kit.words(line, "Cutting clay");
  // Kept for a comparison by identity: the same words again must leave this very element in place,
  // not put an equal one there.
  const phrase = part("[data-text]");
  kit.words(line, "Cutting clay");
  expect(part("[data-text]")).toBe(phrase);
  kit.words(line, "Turning", { live: true });
  expect(part("[data-leaving]").textContent).toBe("Cutting clay");
  // The leaving words are still in the page at first, so the text equals the new phrase alone only
  // once they are gone.
  await expect.poll(() => line.textContent).toBe("Turning");
});

test("an element grows into what is put in it, also when that goes on growing", async () => {
  const { kit, part } = await openKitPage(
    '<section style="overflow:auto"><div style="height:40px"></div></section>',
  );
  const box = part("section");
  const child = part("div");
  kit.morph(box, () => (child.style.height = "200px"));
  // The child is already 200px high here, so a box that jumped to its new height instead of
  // growing would fail.
  expect(box.clientHeight).toBeLessThan(60);
  // Changed on the way, so the box has to end at 260 and not at the 200 it was heading for.
  child.style.height = "260px";
  await expect.poll(() => box.getAnimations().length).toBe(0);
  expect(box.clientHeight).toBe(260);
  // The inline overflow from the markup has to be there again after the growth.
  expect(box.style.overflow).toBe("auto");
});

test("a pending button gets its own content back", async () => {
  const { kit, part } = await openKitPage('<button class="zk-btn"><b>Make</b> it &amp; go</button>');
  const button = part("button");
  const before = button.innerHTML;
  kit.pending(button, true, "Making <1>");
  // The second call comes while the first label is showing. If that label were taken for the
  // button's own content, the last comparison of innerHTML would fail.
  kit.pending(button, true, "Still making");
  expect(button.textContent).toBe("Still making");
  expect(button.getAttribute("aria-busy")).toBe("true");
  kit.pending(button, false);
  expect(button.innerHTML).toBe(before);
  expect(button.hasAttribute("aria-busy")).toBe(false);
});

test("a fold unfolds, folds away and leaves nothing behind", async () => {
  const { kit, document, part } = await openKitPage('<main class="zk-card"><p>First</p></main>');
  const row = document.createElement("div");
  row.style.height = "80px";
  const fold = kit.foldIn(part("main"), row) as HTMLElement;
  expect(fold.clientHeight).toBe(0);
  // A function, because the computed value has to be read anew at each poll.
  const clips = () => getComputedStyle(fold.firstElementChild!).overflow;
  expect(clips()).toBe("hidden");
  await expect.poll(() => fold.clientHeight).toBe(80);
  // What reaches beyond it, such as the ring of an option, shows again.
  await expect.poll(clips).toBe("visible");
  // It is given the row, not the fold around it, and yet the fold has to go too: only the first
  // paragraph may be left.
  await kit.foldOut(row);
  expect(part("main").children).toHaveLength(1);
});

test("a menu stays in the window, tells the pick and closes", async () => {
  const { kit, document, part } = await openKitPage(
    '<button style="position:fixed;right:12px;bottom:12px;width:60px">Open</button>',
  );
  const anchor = part("button");
  const picked: string[] = [];
  const items = '<button class="zk-row" data-value="a"><span>A</span></button>';
  const menu = kit.menu(anchor, items, { align: "right", onPick: (value) => picked.push(value) })!;
  const [box, around] = [menu.getBoundingClientRect(), anchor.getBoundingClientRect()];
  await kit.settle(menu);
  expect(menu.getBoundingClientRect().right).toBeCloseTo(around.right, 0);
  expect(box.bottom).toBeLessThanOrEqual(around.top);
  // The click lands on the span inside the row, so the value has to be found on the button around
  // it.
  part(".zk-menu span").click();
  expect(picked).toEqual(["a"]);
  expect(anchor.getAttribute("aria-expanded")).toBe("false");
  await expect.poll(() => document.querySelector(".zk-menu")).toBeNull();

  // By keyboard, the way leads into the menu and back.
  anchor.focus({ focusVisible: true });
  kit.menu(anchor, items);
  expect(document.activeElement?.textContent).toBe("A");
  // A second call for the same anchor closes the open menu, returns nothing and gives the focus
  // back to the button.
  expect(kit.menu(anchor, items)).toBeUndefined();
  expect(document.activeElement).toBe(anchor);
});
