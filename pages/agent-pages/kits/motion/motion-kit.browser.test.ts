/*
 * Runs the motion kit in a real browser frame and stands in for the app around it. A test opens a
 * small piece, waits until the kit says it is ready, then sends the messages a player would send
 * and checks what the kit signals back and what the page shows. Signals pile up in one list per
 * opened piece, and tests look at the latest of a kind. The last test leaves playing aside and
 * uses the media library that the kit hands to the page.
 */
import { expect, test } from "vitest";
import film from "~/packages/samples/files/first-look.mp4?url";
import still from "~/packages/samples/files/two-cups.webp?url";
import { openAgentFrame } from "../testing/agent-frame.ts";
import motionScript from "./motion-kit.ts?script";

interface Signal {
  readonly method: string;
  readonly params: Readonly<Record<string, unknown>>;
}

/** Plays a piece by hand: `set` is what the player asks, `signals` what the piece tells. */
async function openPiece(body: string, files: Readonly<Record<string, string>> = {}) {
  const signals: Signal[] = [];
  // Does nothing until the kit registers its handler through `onHost`. That happens before the
  // ready signal, which `openPiece` waits for, so the tests reach the real handler.
  let set: (params: object) => void = () => {};
  const bridge = (opened: Window & typeof globalThis) => ({
    fonts: () => Promise.resolve(),
    signal: (method: string, params: Signal["params"]) => signals.push({ method, params }),
    onHost: (_method: string, handler: typeof set) => (set = handler),
    read: async (path: string) => {
      const address = files[path];
      if (!address) throw new Error("No such file");
      // The copy is made by the frame's own window, so that the buffer is an `ArrayBuffer` of that
      // window. One from the test's window would fail an `instanceof` check in there.
      const bytes = opened.structuredClone(await (await fetch(address)).arrayBuffer());
      return { path, type: "application/octet-stream", bytes };
    },
  });
  const page = await openAgentFrame({ scripts: [motionScript], body, bridge, width: 640, height: 360 });
  const last = (method: string) => signals.findLast((signal) => signal.method === method)?.params;
  // Ready comes after the files have loaded or failed, so the loading counts are final once this
  // returns.
  await expect.poll(() => last("motion/ready")).toBeTruthy();
  return {
    document: page.document,
    last,
    set: (params: object) => set(params),
    part: (selector: string) => page.document.querySelector<HTMLElement>(selector)!,
  };
}

/**
 * The line starts at 40 and moves 200 pixels in 2 seconds, so at second 1 its left edge is at 140.
 * The second scene has no title and takes its `seg` as one.
 */
const twoScenes = `<body data-width="640" data-height="360">
  <style>
    @keyframes slide { to { translate: 200px 0; } }
    #line { position: absolute; left: 40px; top: 40px; width: 100px; height: 20px; margin: 0; animation: slide 2s linear; }
  </style>
  <section data-seg="a" data-title="Opening" data-duration="4"><h1 id="line">Slow   mornings</h1></section>
  <section data-seg="b" data-duration="3"><p id="end" data-name="End card">Kiln</p></section>
  <script type="application/json" data-sound>{"duration":7}</script>
</body>`;

test("a piece tells its scenes, and shows any moment, also back from where an animation was over", async () => {
  const { last, set, part } = await openPiece(twoScenes);
  expect(last("motion/ready")).toEqual({
    duration: 7,
    chapters: [
      { seg: "a", title: "Opening", start: 0, end: 4 },
      { seg: "b", title: "b", start: 4, end: 7 },
    ],
    width: 640,
    height: 360,
    sound: { duration: 7 },
  });
  const left = () => part("#line").getBoundingClientRect().left;
  // The order matters. At 3 the animation is over and the line is back at 40, and 0.5 then needs
  // that same animation again: 40 + 50 = 90. At 5 the other scene shows and the line measures 0,
  // before 1.5 returns to the first scene: 40 + 150 = 190.
  for (const [t, place] of [
    [1, 140],
    [3, 40],
    [0.5, 90],
    [5, 0],
    [1.5, 190],
  ] as const) {
    set({ t });
    expect([t, Math.round(left())]).toEqual([t, place]);
  }
});

test("what is pointed at is told only while pointing is on, with its place at that moment", async () => {
  const { last, set, part, document } = await openPiece(twoScenes);
  const press = (target: Element, clientX: number) =>
    target.dispatchEvent(new MouseEvent("click", { clientX, clientY: 50, bubbles: true }));
  set({ t: 1 });
  press(part("#line"), 150);
  expect(last("motion/pick")).toBeUndefined();

  // Both ids are asked for, but "end" lies in the scene that isn't showing, so the latest
  // rectangle is that of "line".
  set({ t: 1, pointing: true, track: ["line", "end"] });
  const rect = { x: 140, y: 40, w: 100, h: 20 };
  expect(last("motion/rect")).toEqual({ id: "line", rect });
  press(part("#line"), 150);
  expect(last("motion/pick")).toEqual({
    el: { id: "line", name: "Slow mornings", seg: "a", kind: "text", rect },
  });
  // The body has no id, so the pick carries only the place of the press.
  press(document.body, 600);
  expect(last("motion/pick")).toEqual({ x: 600, y: 50 });
  // The line spans 140 to 240 and the rectangle 130 to 200, so they share 60 by 20 = 1200 of the
  // line's 2000 square pixels, more than the half it takes. Without `t` the moment stays as it
  // was.
  set({ inside: { x: 130, y: 30, w: 70, h: 40 } });
  expect(last("motion/inside")).toMatchObject({ ids: ["line"] });
});

test("pictures and clips come in through the app, and a clip shows the frame of the moment", async () => {
  const { last, set, part } = await openPiece(
    '<body data-duration="3"><img src="cups.webp"><video src="film.mp4" class="full"></video><img src="gone.png"></body>',
    { "cups.webp": still, "film.mp4": film },
  );
  // "gone.png" isn't among the files, so its read throws. It counts as failed and doesn't keep the
  // piece from getting ready.
  expect(last("motion/loading")).toEqual({ done: 2, total: 3, failed: 1 });
  expect((part("img") as HTMLImageElement).naturalWidth).toBeGreaterThan(0);
  const canvas = part("canvas.full") as HTMLCanvasElement;
  const picture = () => canvas.toDataURL();
  const start = picture();
  set({ t: 2 });
  // Drawing a frame is asynchronous and `set` doesn't wait for it, hence the polling.
  await expect.poll(picture).not.toBe(start);
  set({ t: 0 });
  await expect.poll(picture).toBe(start);
});

test("a piece writes a second of video, and reads it back", async () => {
  const { document } = await openPiece(twoScenes);
  const page = document.defaultView!;
  const media = page.zumo.media!;
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width: 64, height: 36 });
  const context = canvas.getContext("2d")!;
  const target = new media.BufferTarget();
  const output = new media.Output({ format: new media.Mp4OutputFormat(), target });
  const source = new media.CanvasSource(canvas, { codec: "vp9", bitrate: 100_000 });
  output.addVideoTrack(source, { frameRate: 10 });
  await output.start();
  for (let frame = 0; frame < 10; frame += 1) {
    context.fillRect(0, 0, 6 * frame, 36);
    await source.add(frame / 10, 0.1);
  }
  // The buffer is there only once the output is finalized. Ten frames of 0.1 seconds make the one
  // second expected below.
  await output.finalize();

  const input = new media.Input({ formats: [media.MP4], source: new media.BufferSource(target.buffer!) });
  expect(await input.computeDuration()).toBeCloseTo(1);
  const track = await input.getPrimaryVideoTrack();
  expect([track?.displayWidth, track?.displayHeight]).toEqual([64, 36]);
});
