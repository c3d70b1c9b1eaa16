import { afterEach, expect, test } from "vitest";
import type { PageHost } from "../agent-frame/page-link.ts";
import { openPage } from "../testing/open-page.ts";

const opened: ReturnType<typeof openPage>[] = [];
afterEach(() => {
  for (const page of opened.splice(0)) page.close();
});

function open(html: string, files: (path: string) => unknown) {
  const asked: string[] = [];
  const serve: PageHost["serve"] = (call) => {
    if (call.method !== "zumo.read") return Promise.resolve(null);
    asked.push(call.params.path);
    return Promise.resolve(files(call.params.path));
  };
  const saved = new Promise<unknown>((resolve) => {
    const page = openPage(
      html,
      { path: "apps/shop/ui/index.html" },
      {
        serve: (call, signal) => {
          if (call.method === "zumo.save") resolve(call.params.value);
          return serve(call, signal);
        },
      },
    );
    opened.push(page);
  });
  return { asked, saved };
}

const dot = "data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7";

test("pictures of the page's folder come through the app, each read once", async () => {
  const { asked, saved } = open(
    `<img src="../hero.gif"><img src="../hero.gif"><img src="apps/shop/a.gif"><img src="gone.gif"><img src="${dot}">
    <script>
      const look = () => {
        const pictures = [...document.images];
        if (pictures.every((one) => one.naturalWidth === 1 || one.hasAttribute("data-zumo-unread-src")))
          zumo.save(pictures.map((one) => one.naturalWidth));
        else setTimeout(look, 20);
      };
      look();
    </script>`,
    (path) => {
      if (path.endsWith("gone.gif")) throw new Error("It isn’t there.");
      return { path, type: "image/gif", url: dot };
    },
  );
  expect(await saved).toEqual([1, 1, 1, 0, 1]);
  expect(asked).toEqual(["apps/shop/hero.gif", "apps/shop/a.gif", "apps/shop/gone.gif"]);
});

test("bytes move to the page", async () => {
  const { bytes } = { bytes: new Uint8Array([1, 2, 3]).buffer };
  const { saved } = open(
    `<script>zumo.read("film.mp4").then(({ bytes }) => zumo.save([...new Uint8Array(bytes)]));</script>`,
    (path) => ({ path, type: "video/mp4", bytes }),
  );
  expect(await saved).toEqual([1, 2, 3]);
  expect(bytes.byteLength).toBe(0);
});

test("a page that may no longer act is switched off, also what comes into it later", async () => {
  let listens = () => {};
  const listening = new Promise<void>((resolve) => (listens = resolve));
  const { saved } = open(
    `<input><button onclick="zumo.open('apps/shop/a.gif')">Open</button><p contenteditable>Text</p>
    <script>
      zumo.onState(({ live }) => {
        if (live) return;
        document.body.append(document.createElement("button"));
        setTimeout(() => zumo.save([...document.querySelectorAll("input, button")].map((one) => one.disabled)), 50);
      });
      zumo.read("listening");
    </script>`,
    () => {
      listens();
      return null;
    },
  );
  await listening;
  opened[0]!.link.notify("host/state", { live: false });
  expect(await saved).toEqual([true, false, true]);
});
