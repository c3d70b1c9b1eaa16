/*
 * Makes a page of marked-up scenes playable from outside. Once the document is parsed, it reads
 * the scenes, starts to listen to the host, brings in pictures and clips, shows second 0 and only
 * then signals that it is ready. From there the host sets the moment, and the kit answers with
 * signals about what is pointed at and where things lie. The scene now showing, and whether
 * pointing is on, are shared by the message handler and the page's own listeners.
 */
import * as library from "mediabunny";
import { fileBytes, fileURL } from "../../page-scripts/page-files.ts";
import { type Clip, openClip } from "./clips.ts";
import { type Piece, readPiece, type Scene } from "./piece.ts";
import { playhead } from "./playhead.ts";
import { elementAt, elementsInside, rectOf } from "./pointing.ts";
import stage from "./stage.css?inline";

interface MotionSet {
  /**
   * A message without it only has `inside` answered; its `pointing` and `track` are passed over.
   */
  readonly t?: number;
  readonly pointing?: boolean;
  readonly track?: readonly string[];
  readonly inside?: Parameters<typeof elementsInside>[0];
}

const { zumo } = window;
zumo.media = library;
/**
 * Filled as clips finish loading, and gone through at each shown moment.
 */
const clips: Clip[] = [];

document.documentElement.dataset["kit"] = "motion";
const style = document.createElement("style");
// Rules in a layer give way to a piece's own unlayered ones, whatever their specificity, unless
// marked important.
style.textContent = `@layer zm-kit{${stage}}`;
document.head.append(style);
document.addEventListener("DOMContentLoaded", () => void start(), { once: true });

async function start(): Promise<void> {
  const piece = readPiece(document);
  const { width, height, scenes, sound } = piece;
  document.body.style.setProperty("--piece-width", `${width}px`);
  document.body.style.setProperty("--piece-height", `${height}px`);
  // Listening starts before the files load, so a message that comes meanwhile is handled too.
  const show = follow(piece);
  await loadFiles();
  await zumo.fonts();
  show(0);
  // There is a last scene even in a page that marks none, as `readPiece` then takes the body for
  // one.
  zumo.signal("motion/ready", {
    duration: scenes.at(-1)!.end,
    chapters: scenes.map(({ seg, title, start: from, end }) => ({ seg, title, start: from, end })),
    width,
    height,
    ...(sound !== undefined && { sound }),
  });
}

/** Does what the player asks for: shows moments, and tells what lies where. */
function follow(piece: Piece): (seconds: number) => void {
  const showMoment = playhead(piece);
  let scene: Scene = piece.scenes[0]!;
  let isPointing = false;
  let hovered: string | undefined;

  // Sets `scene` first, since clips, hovering and picks go by it. A clip runs from its scene's
  // start: at second 5, in a scene that starts at 4, it shows its second 1. Drawing isn't waited
  // for.
  const show = (seconds: number) => {
    scene = showMoment(seconds);
    for (const { canvas, draw } of clips)
      if (scene.element.contains(canvas)) void draw(seconds - scene.start).catch(console.error);
  };
  const hover = (target: EventTarget | null) => {
    const el = isPointing ? elementAt(target, scene) : null;
    // Signals only a change, not each move over the same element.
    if (el?.id === hovered) return;
    hovered = el?.id;
    document.documentElement.toggleAttribute("data-hovering", el !== null);
    zumo.signal("motion/hover", { el });
  };

  zumo.onHost("motion/set", (params) => {
    const { t, pointing = false, track = [], inside } = params as MotionSet;
    // Measured before `t` is applied, so the answer is about the moment that was showing when the
    // message came.
    if (inside) zumo.signal("motion/inside", { rect: inside, ids: elementsInside(inside, scene) });
    if (t === undefined) return;
    // Has to come before the rectangles below are measured, as they belong to the new moment.
    show(t);
    isPointing = pointing;
    // Clears a hover that would otherwise stay marked after pointing ends.
    if (!pointing) hover(null);
    for (const id of track) {
      const element = document.getElementById(id);
      if (element && scene.element.contains(element))
        zumo.signal("motion/rect", { id, rect: rectOf(element) });
    }
  });
  document.addEventListener("pointermove", ({ target }) => hover(target));
  document.documentElement.addEventListener("pointerleave", () => hover(null));
  document.addEventListener("click", (event) => {
    if (!isPointing) return;
    // Keeps a link or button from doing its usual work while it is being picked.
    event.preventDefault();
    const el = elementAt(event.target, scene);
    zumo.signal("motion/pick", el ? { el } : { x: event.clientX, y: event.clientY });
  });
  document.addEventListener("keydown", ({ key, metaKey, ctrlKey }) =>
    zumo.signal("motion/key", { key, meta: metaKey || ctrlKey }),
  );
  return show;
}

/** Brings the piece's pictures and clips in, and tells how far that is. */
async function loadFiles(): Promise<void> {
  const media = [...document.querySelectorAll<HTMLImageElement | HTMLVideoElement>("img[src], video[src]")];
  // Leaves out addresses with a scheme, such as "data:" or "https:", and those that start with
  // "//". "cups.webp" stays in.
  const local = media.filter((element) => !/^(?:[a-z][a-z\d+.-]*:|\/\/)/i.test(element.getAttribute("src")!));
  const progress = { done: 0, total: local.length, failed: 0 };
  const tell = () => zumo.signal("motion/loading", { ...progress });
  if (local.length > 0) tell();
  await Promise.all(
    local.map(async (element) => {
      // A failure is caught per file, so one bad file neither stops the others nor keeps `start`
      // from going on.
      try {
        await loadFile(element, element.getAttribute("src")!);
        progress.done++;
      } catch (error) {
        console.error(error);
        progress.failed++;
      }
      tell();
    }),
  );
}

async function loadFile(element: HTMLImageElement | HTMLVideoElement, path: string): Promise<void> {
  if (element instanceof HTMLVideoElement) {
    clips.push(await openClip(element, await fileBytes(path)));
    return;
  }
  const url = await fileURL(path);
  if (url === null) throw new Error(`${path} couldn't be read`);
  element.src = url;
  // Waits until the picture can be painted, and throws for one that can't be decoded, so that it
  // counts as failed.
  await element.decode();
}
