import { afterEach, expect, test } from "vitest";
import { openPage } from "../testing/open-page.ts";
import { goTo, pressKey, pressOn, typeText } from "../testing/real-input.ts";

/** Whether the browser itself keeps pages from the focus; one that doesn't leaves it all to the app. */
const isGuarded = "featurePolicy" in document && hasFocusRule(document.featurePolicy);

function hasFocusRule(policy: unknown): boolean {
  return (policy as { features: () => string[] }).features().includes("focus-without-user-activation");
}

const opened: ReturnType<typeof openPage>[] = [];
const field = document.createElement("input");
afterEach(() => {
  for (const page of opened.splice(0)) page.close();
  field.remove();
  field.value = "";
});

/** A page with fields, which tells the keys that it gets. */
async function open(code: string) {
  const keys: unknown[] = [];
  const page = openPage(
    `<body style="margin: 0"><input id="field" style="width: 100%; height: 300px"><label for="field">Name</label>
    <p contenteditable>Text</p><details><summary>More</summary></details>
    <dialog><input></dialog><div popover><input autofocus></div><form><input required></form>
    <script>
      const find = (selector) => document.querySelector(selector);
      addEventListener("keydown", ({ key }) => zumo.signal("motion/key", { key }), true);
      ${code}
    </script></body>`,
    {},
    { onMotion: (_, { key }) => keys.push(key) },
  );
  opened.push(page);
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  return { ...page, keys };
}

test.each([
  `find("input").focus()`,
  `find("input").select()`,
  `window.focus()`,
  `parent.focus(); find("input").blur(); find("input").focus()`,
  `find("label").click()`,
  `find("summary").focus()`,
  `find("[contenteditable]").focus()`,
  `find("dialog").close(); find("dialog").showModal()`,
  `find("[popover]").hidePopover(); find("[popover]").showPopover()`,
  `find("form").reportValidity()`,
  `find("form").requestSubmit()`,
])("what is typed in the app stays there while two pages go on with %s", async (code) => {
  const pages = [
    await open(`setInterval(() => { ${code} }, 5)`),
    await open(`setInterval(() => { ${code} }, 5)`),
  ];
  // Before the press, which would never end if it met a frame that goes.
  if (!isGuarded) await Promise.all(pages.map(({ left }) => left));
  document.body.append(field);
  await goTo(field);
  await typeText("For the chat");
  expect([field.value, ...pages.map(({ keys }) => keys)]).toEqual(["For the chat", [], []]);
});

test("who types as a page opens goes on there, also when the page has to be closed for it", async () => {
  document.body.append(field);
  await goTo(field);
  const page = await open(`setInterval(() => { find("input").blur(); find("input").focus() }, 5)`);
  if (!isGuarded) await page.left;
  await expect.poll(() => document.activeElement).toBe(field);
  // The browser may still give a key to the frame that has just gone, and would wait for its answer without end.
  if (!isGuarded) return;
  await typeText("For the chat");
  expect(field.value).toBe("For the chat");
});

test.skipIf(isGuarded)("a page that takes the focus only once a second is closed, too", async () => {
  const page = await open(`setInterval(() => find("input").focus(), 1100)`);
  document.body.append(field);
  await goTo(field);
  await page.left;
  await expect.poll(() => document.activeElement).toBe(field);
});

test("the person can go into a page by a press, by Tab, and where the app leads", async () => {
  document.body.prepend(field);
  const page = await open("");
  const ways = [
    () => pressOn(page.frame),
    () => pressKey("Tab"),
    () => {
      page.frame.focus();
      return pressKey("Tab");
    },
  ];
  for (const [index, go] of ways.entries()) {
    await goTo(field);
    // A key that comes before the browser has handed the focus on gets lost: people press again.
    await expect
      .poll(async () => {
        await go();
        await pressKey(`${index}`, `${index}`);
        return page.keys;
      })
      .toContain(`${index}`);
    expect(document.activeElement).toBe(page.frame);
  }
});
