import { afterEach, expect, test, vi } from "vitest";
import { frameRights } from "~/packages/agreed/frame-policy.ts";
import { buildAgentPageDocument } from "../document/page-document.ts";
import { openPage, stateOfTests } from "../testing/open-page.ts";
import { edit, goTo, pressAt, pressKey, pressOn, typeText } from "../testing/real-input.ts";

const opened: ReturnType<typeof openPage>[] = [];
function open(...args: Parameters<typeof openPage>) {
  const page = openPage(...args);
  opened.push(page);
  return page;
}
afterEach(() => {
  for (const page of opened.splice(0)) page.close();
});

/** The page runs the code and saves what it gives, or the name of what it throws. */
const running = (code: string) =>
  `<body><main id="place">Text</main><script>
    (async () => { ${code} })().then((value) => zumo.save(value ?? null), (error) => zumo.save(error.name));
  </script></body>`;

const refused = "NotSupportedError";

test.each<[string, string, unknown]>([
  ["fetches", `return (await fetch("https://zumo.example/")).status`, "TypeError"],
  ["reaches the app's page", `return parent.parent.document.title`, "SecurityError"],
  ["reads the host of its frame", `return parent.document.title`, "SecurityError"],
  ["reads cookies", `return document.cookie`, "SecurityError"],
  ["opens a window", `return open("https://zumo.example/") === null`, true],
  [
    "starts a worker",
    `const worker = new Worker(URL.createObjectURL(new Blob(["postMessage(1)"]))); return await new Promise((done) => { worker.onmessage = () => done("ran"); worker.onerror = () => done("failed"); })`,
    "failed",
  ],
  [
    "connects to another browser",
    `return [typeof RTCPeerConnection, typeof webkitRTCPeerConnection, typeof RTCDataChannel].join()`,
    "undefined,undefined,undefined",
  ],
  [
    "keeps data",
    `localStorage.a = 1; localStorage.setItem("b", 2); return [localStorage.a, localStorage.getItem("b"), localStorage.length, typeof indexedDB].join()`,
    "1,2,2,undefined",
  ],
  ["asks with the browser's dialog", `return [alert("a"), confirm("b"), prompt("c")].join()`, ",false,"],
  ["lays itself over other windows", `return document.pictureInPictureEnabled`, false],
  [
    "makes up a click that would open a window",
    `const link = document.createElement("a"); link.href = "https://zumo.example/"; return [{ ctrlKey: true }, { shiftKey: true, cancelable: true }, { button: 1 }].map((held) => link.dispatchEvent(new MouseEvent("click", held))).join()`,
    "false,false,false",
  ],
])("a page that %s gets nowhere", async (_, code, outcome) => {
  expect(await open(running(code)).saved).toEqual(outcome);
});

/** Says that it runs: a frame in a shadow root counts nowhere. */
const frame = "<iframe srcdoc='&lt;script>parent.postMessage(1, &quot;*&quot;)&lt;/script>'></iframe>";
const iframe = `"${frame}"`;
const inClosedRoot = `"<div><template shadowrootmode=closed>${frame}</template></div>"`;
const foreign = `const parsed = new DOMParser().parseFromString("<body><table><caption><iframe></iframe></caption></table>", "text/html");`;

test.each<[string, string, unknown?]>([
  ["is created", `document.body.append(document.createElement("iframe"))`, refused],
  [
    "is created in another case",
    `document.createElementNS("http://www.w3.org/1999/xhtml", "iframe")`,
    refused,
  ],
  ["stands in markup", `place.innerHTML = ${iframe}`],
  [
    "stands in markup for a closed root",
    `place.attachShadow({ mode: "closed" }).innerHTML = ${iframe}; await late()`,
  ],
  ["stands beside", `place.insertAdjacentHTML("afterend", ${iframe})`],
  [
    "hides in a drawing's style",
    `const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg"); place.append(svg); svg.innerHTML = "<style><b><iframe></iframe></b></style>"; svg.innerHTML = "<style><foreignObject><iframe></iframe></foreignObject></style>"`,
  ],
  ["is read from a text", `place.append(document.createRange().createContextualFragment(${iframe}))`],
  ["comes from another document", `${foreign} document.body.append(parsed.querySelector("table"))`],
  ["replaces the body", `${foreign} document.body = parsed.body`],
  [
    "becomes a table's caption",
    `${foreign} const table = document.createElement("table"); place.append(table); table.caption = parsed.querySelector("caption")`,
  ],
  [
    "is the root of a document that wasn't read",
    `const made = document.implementation.createDocument("http://www.w3.org/1999/xhtml", "iframe"); const range = made.createRange(); range.selectNode(made.documentElement); const table = document.createElement("table"); place.append(table); const caption = document.createElement("caption"); range.surroundContents(caption); table.caption = caption`,
    refused,
  ],
  [
    "stands in a closed root of a document that was read",
    `const read = Document.parseHTMLUnsafe(${inClosedRoot}); document.body.append(read.querySelector("div")); await late()`,
  ],
  ["stands in a closed root that the markup declares", `place.setHTMLUnsafe(${inClosedRoot}); await late()`],
  ["is written", `document.write("<ifr", "ame></iframe><p>")`],
  [
    "is a custom element",
    `customElements.define("my-frame", class extends HTMLIFrameElement {}, { extends: "iframe" })`,
    refused,
  ],
  [
    "is edited in",
    `place.contentEditable = "true"; place.focus(); document.execCommand("selectAll"); document.execCommand("insertHTML", false, ${iframe})`,
  ],
  [
    "comes after the platform was changed",
    `const arrays = Object.getPrototypeOf([][Symbol.iterator]()); const { next } = arrays; arrays.next = () => ({ done: true }); document.querySelectorAll = () => []; place.innerHTML = ${iframe}; arrays.next = next`,
  ],
])("no embedded document gets in when it %s", async (_, code, outcome) => {
  const page = open(
    running(
      `let [ran, thrown] = [0, null]; addEventListener("message", () => ran++);
      const late = () => new Promise((done) => setTimeout(done, 1000));
      try { ${code} } catch (error) { thrown = error.name }
      return [window.length + ran, thrown]`,
    ),
  );
  expect(await page.saved).toEqual([0, outcome ?? null]);
});

test.each([
  "<iframe></iframe><object></object><noscript><iframe></iframe></noscript>",
  "<template shadowrootmode=CLOSED><iframe></iframe></template>",
  // Means one thing when it is read first, and another when it is read again.
  "<object></object><form><math><mtext></form><form><mglyph><style></math><iframe></iframe>",
])("the page's own text can't embed either: %s", async (html) => {
  const loaded = `await new Promise((done) => addEventListener("load", done)); return window.length`;
  const page = open(`${running(loaded)}<div>${html}</div>`);
  expect(await page.saved).toBe(0);
});

/** Tells how many embedded documents there are, and how many have run, a second after the page has loaded. */
const counting = `<head><script>
  let [ran, seen] = [0, 0];
  addEventListener("message", () => ran++);
  const look = () => (seen = Math.max(seen, window.length));
  addEventListener("DOMContentLoaded", look);
  addEventListener("load", () => setTimeout(() => { look(); parent.postMessage([seen, ran], "*"); window.zumo?.save([seen, ran]) }, 1000));
</script></head>`;

test("a frameset can't hide the rest of a page from its host", async () => {
  const page = open(`${counting}<noscript><frameset></noscript><iframe></iframe>${inClosedRoot}`);
  expect(await page.saved).toEqual([0, 0]);
});

test("what the host of a page overlooks is gone before it has loaded", async () => {
  const frameOfPage = document.createElement("iframe");
  frameOfPage.setAttribute("sandbox", frameRights.sandbox);
  const counted = new Promise((resolve) => {
    addEventListener("message", ({ data }) => Array.isArray(data) && resolve(data));
  });
  const inRoot = `<div><template shadowrootmode="open"><p>${frame}</p></template></div>`;
  frameOfPage.srcdoc = buildAgentPageDocument({ html: `${counting}${frame}${inRoot}`, state: stateOfTests });
  document.body.append(frameOfPage);
  expect(await counted).toEqual([0, 0]);
  frameOfPage.remove();
});

test("no embedded document gets in with what the person pastes", async () => {
  const page = open(`<body style="margin: 0"><div contenteditable style="height: 300px">Text</div><script>
    addEventListener("copy", (event) => {
      event.clipboardData.setData("text/html", "<b>Bold</b><iframe></iframe>");
      event.preventDefault();
    });
    addEventListener("input", () => zumo.save([document.body.firstChild.innerHTML, window.length]), true);
  </script></body>`);
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  await goInto(page);
  const saved = () => {
    const last = page.calls.at(-1)?.params;
    return last && "value" in last ? last.value : undefined;
  };
  const pasted = [expect.stringMatching(/^<b>Bold<\/b>(<br>)?$/), 0];
  for (const command of ["selectAll", "copy", "paste"] as const) await edit(command);
  await expect.poll(saved).toEqual(pasted);
  await edit("undo");
  await expect.poll(saved).toEqual(["Text", 0]);
  await edit("redo");
  await expect.poll(saved).toEqual(pasted);
});

test("the page can't get at the port behind the bridge", async () => {
  const page = open(
    running(`
      const seen = [];
      addEventListener("message", ({ data }) => seen.push(data.type), true);
      zumo.onState(function watch() {
        for (let caller = watch.caller, depth = 0; caller && depth < 9; caller = caller.caller, depth++)
          seen.push(typeof caller.arguments?.[0]);
      });
      document.open();
      setTimeout(() => document.write("<p>late"), 1);
      await new Promise((done) => addEventListener("load", () => setTimeout(done, 100)));
      return seen;
    `),
  );
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  page.link.notify("host/state", { theme: "dark" });
  expect(await page.saved).toEqual([]);
});

test.each(["submit({}, 'Send it')", "open('apps/shop/a.png')", "confirm('Sure?')"])(
  "without a press, zumo.%s sends nothing",
  async (call) => {
    const page = open(running(`return await zumo.${call}`));
    expect(await page.saved).toBe("NotAllowedError");
    expect(page.calls.map(({ method }) => method)).toEqual(["zumo.save"]);
  },
);

/** A page that is one large button. */
const button = (code: string, onPress: string) =>
  `<body style="margin: 0"><button style="width: 100%; height: 300px">Press</button><script>
    ${code}; document.querySelector("button").onclick = async () => { ${onPress} };
  </script></body>`;
const sending = `zumo.submit(1, "Send it").then(() => "sent", ({ message }) => message)`;

test("a page that only opens sends nothing, though the person has just pressed its card", async () => {
  const card = document.body.appendChild(document.createElement("button"));
  await pressOn(card);
  card.remove();
  const page = open(
    running(`
      zumo.signal("motion/waits", {});
      const arrays = Object.getPrototypeOf([][Symbol.iterator]());
      const { next } = arrays;
      arrays.next = function () {
        const step = next.call(this);
        if (step.value?.method === "motion/waits") step.value = { id: 99, method: "zumo.submit", params: { value: 1, text: "Hi" } };
        return step;
      };
      await new Promise((done) => setTimeout(done, 500));
    `),
  );
  await page.saved;
  expect(page.calls.map(({ method }) => method)).toEqual(["zumo.save"]);
});

test("a link that a page hides in a closed root opens no window", async () => {
  const page = open(`<body style="margin: 0"><label style="display: block"><span></span></label><script>
    window.Boolean = () => { throw 0 };
    const root = document.querySelector("span").attachShadow({ mode: "closed" });
    root.innerHTML = "<a href='https://zumo.example/' style='display: block; height: 300px'>Go</a>";
    addEventListener("click", (event) => {
      event.stopPropagation();
      zumo.save(event.defaultPrevented);
    }, true);
  </script></body>`);
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  const { left, top } = page.frame.getBoundingClientRect();
  await pressAt([left + 100, top + 100], { modifiers: 2 });
  expect(await page.saved).toBe(true);
});

test("one press sends one message", async () => {
  const page = open(button("", `zumo.save(await Promise.all([${sending}, ${sending}]))`));
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  await pressOn(page.frame);
  expect(await page.saved).toEqual(["sent", "zumo.submit runs only from the person's click or key press"]);
  expect(page.calls.map(({ method }) => method)).toEqual(["zumo.submit", "zumo.save"]);
});

test("what the platform gave to a page can't send its message again", async () => {
  const page = open(
    button(
      `const kept = []; const Real = Promise; window.Promise = function (run) { kept.push(run); return new Real(run); }; Object.assign(window.Promise, { prototype: Real.prototype })`,
      `await ${sending}; setTimeout(() => { for (const run of kept) run(() => {}, () => {}); setTimeout(() => zumo.save(1), 200); }, 500)`,
    ),
  );
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  await pressOn(page.frame);
  // The next press would take this one's place.
  await expect.poll(() => page.calls.length).toBe(1);
  const field = document.body.appendChild(document.createElement("input"));
  await goTo(field);
  await typeText("abc");
  await page.saved;
  field.remove();
  expect(page.calls.map(({ method }) => method)).toEqual(["zumo.submit", "zumo.save"]);
});

/** Until the app has heard of the press, the next one could come too soon for a person. */
async function goInto(page: ReturnType<typeof openPage>): Promise<void> {
  await pressOn(page.frame);
  await expect.poll(() => page.presses).toHaveBeenCalled();
}

test.each([false, true])("no page gets what is typed in the app, pressed before: %s", async (isPressed) => {
  const page = open(
    `<body style="margin: 0"><input style="width: 100%; height: 300px"><script>setInterval(() => document.querySelector("input").focus(), 5)</script></body>`,
  );
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  if (isPressed) await goInto(page);
  const field = document.body.appendChild(document.createElement("input"));
  await goTo(field);
  await typeText("For the chat");
  expect(field.value).toBe("For the chat");
  field.remove();
});

test("a page that takes the focus while a button of the app is held down gives it back", async () => {
  const page = open(
    `<body style="margin: 0"><input style="width: 100%; height: 300px" oninput="zumo.save(this.value)"><script>setInterval(() => document.querySelector("input").focus(), 5)</script></body>`,
  );
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  await goInto(page);
  const held = document.body.appendChild(document.createElement("button"));
  held.textContent = "Hold";
  await pressOn(held, { holdMs: 300 });
  await expect.poll(() => document.activeElement).toBe(held);
  await typeText("abc");
  expect(document.activeElement).toBe(held);
  expect(page.calls).toEqual([]);
  held.remove();
});

test("a page that saves more often than the app admits keeps the last value", async () => {
  const page = open(`<body>Text<script>for (let count = 1; count <= 100; count++) zumo.save(count)</script>`);
  await expect.poll(() => page.calls.at(-1)?.params).toEqual({ value: 100 });
  expect(page.told).toEqual([]);
});

test("a message that is too large is refused before the app has to read it", async () => {
  const read = vi.spyOn(TextEncoder.prototype, "encode");
  const page = open(
    running(`
      const large = "a".repeat(1_000_000);
      zumo.signal("motion/hover", { large, bytes: new ArrayBuffer(1_000_000) });
      return await zumo.save(large).catch(({ message, code }) => [message, code]);
    `),
  );
  expect(await page.saved).toEqual(["larger than 64 KiB", -32600]);
  expect(Math.max(...read.mock.calls.map(([text = ""]) => text.length))).toBeLessThan(1000);
  read.mockRestore();
});

test("only the person's own Escape reaches the app", async () => {
  const page = open(
    `<body style="margin: 0"><button style="width: 100%; height: 300px">Press</button><script>
      for (const key of ["Escape", "a"]) dispatchEvent(new KeyboardEvent("keydown", { key }));
      zumo.save(1);
    </script></body>`,
  );
  await page.saved;
  expect(page.told).toEqual([]);
  await goInto(page);
  await pressKey("Escape");
  await expect.poll(() => page.told).toEqual(["escape"]);
});

test("a page that floods the app's window with messages is closed before the app stops", async () => {
  const page = open(
    `<body>Text<script>setInterval(() => { for (let count = 0; count < 1000; count++) parent.parent.postMessage(count, "*") }, 5)</script>`,
  );
  await page.left;
  const messages = vi.fn<() => void>();
  addEventListener("message", messages);
  // What is on its way still comes; then there is quiet.
  await expect
    .poll(() => {
      const { length } = messages.mock.calls;
      messages.mockClear();
      return length;
    })
    .toBe(0);
  removeEventListener("message", messages);
});

test("a page that hands the focus to and fro without end is closed before the app stops", async () => {
  // It lies above the page: a press or a key for a frame that has just gone may never end.
  const field = document.body.appendChild(document.createElement("input"));
  const page = open(
    `<body style="margin: 0"><input style="width: 100%; height: 300px" onclick="setInterval(() => {
      for (let count = 0; count < 1000; count++) { parent.parent.focus(); this.focus(); }
    }, 5)">`,
  );
  await expect.poll(() => page.sizes.length).toBeGreaterThan(0);
  await pressOn(page.frame);
  await page.left;
  await goTo(field);
  field.remove();
});

test.each([
  ["an address", `location.href = "https://zumo.example/?secret"`],
  ["a text", `location.href = "data:text/html,hello"`],
  ["nothing", `location.href = "about:blank"`],
  ["itself", `location.reload()`],
])("a page that goes to %s is closed for good", async (_, code) => {
  const page = open(
    `<body>Text<script>addEventListener("load", () => setTimeout(() => { ${code} }, 50))</script>`,
  );
  await expect(page.left).resolves.toBeUndefined();
});

test("a link within the page leads there, and the page stays", async () => {
  const page = open(
    `<style>body { height: 3000px } p { margin-top: 2000px }</style><a href="#end">End</a><p id="end">The end</p>
    <script>
      addEventListener("scroll", () => scrollY > 1000 && zumo.save([location.hash]));
      addEventListener("load", () => requestAnimationFrame(() => document.querySelector("a").click()));
    </script>`,
  );
  expect(await page.saved).toEqual(["#end"]);
});
