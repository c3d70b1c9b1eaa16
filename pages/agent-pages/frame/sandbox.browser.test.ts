import { afterEach, expect, test } from "vitest";
import { openPage } from "../testing/open-page.ts";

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
])("a page that %s gets nowhere", async (_, code, outcome) => {
  expect(await open(running(code)).saved).toEqual(outcome);
});

const iframe = `"<iframe></iframe>"`;
const foreign = `const parsed = new DOMParser().parseFromString("<body><table><caption><iframe></iframe></caption></table>", "text/html");`;

test.each<[string, string, unknown?]>([
  ["is created", `document.body.append(document.createElement("iframe"))`, refused],
  [
    "is created in another case",
    `document.createElementNS("http://www.w3.org/1999/xhtml", "iframe")`,
    refused,
  ],
  ["stands in markup", `place.innerHTML = ${iframe}`],
  ["stands in markup for a closed root", `place.attachShadow({ mode: "closed" }).innerHTML = ${iframe}`],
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
      `let thrown = null; try { ${code} } catch (error) { thrown = error.name } return [window.length, thrown]`,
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
