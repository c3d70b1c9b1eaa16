/*
 * Turns a person's note into a changed copy of a piece and a sentence about it. `revise` tries the
 * readings in a fixed order: refusal, sound, an added moment, the size of drawings, and last a
 * change to whole scenes. Words are matched by simple patterns, and the piece passed in is never
 * altered. Scenes and shapes are found again by identity, so they have to come from the same
 * teaser that is being mapped.
 */
import type { Scene, Shape, Teaser } from "./teaser.ts";

/** A note as the app sends it. */
export interface AskedNote {
  readonly id: string;
  readonly kind: string;
  readonly t: number;
  readonly text: string;
  readonly el?: { readonly id: string; readonly seg: string };
  readonly sound?: { readonly name: string; readonly level?: number };
  readonly add?: { readonly mode: string; readonly at: number };
}

/** What became of a note: the piece as it is now and what was done, or why nothing was. */
type Revised = { readonly teaser: Teaser; readonly result: string } | { readonly reason: string };

const colours: Readonly<Record<string, readonly [string, string]>> = {
  red: ["#e4574b", "#8f1f2b"],
  blue: ["#cfe0f2", "#4c78a8"],
  green: ["#dcebd3", "#6f9a6b"],
  yellow: ["#fff0b8", "#e7b53c"],
  pink: ["#fbdde2", "#e08a9d"],
  dark: ["#2a2a33", "#0e0e13"],
  light: ["#ffffff", "#e6e6ea"],
};
const otherLight = ["#f4e3d3", "#b98d76"] as const;

/** Does what a note asks for, as far as its words are understood. */
export function revise(teaser: Teaser, note: AskedNote): Revised {
  const { text, sound, add, el } = note;
  if (/\bimpossible\b/i.test(text)) return { reason: "I found no way to do that in this piece." };
  // Compared with undefined because 0 is a level too.
  if (sound?.level !== undefined)
    return { teaser: { ...teaser, musicLevel: sound.level }, result: "Set the music’s loudness" };
  if (sound) return { teaser, result: `Listened to “${sound.name}” again and left it` };
  if (add) return addMoment(teaser, add, text);
  // A word for size goes to the drawings if the note points at or names one. Otherwise `changeFor`
  // reads it again and applies it to the words of the scene.
  const size = sizeIn(text);
  const shapes = shapesMeant(teaser, note);
  if (size && shapes.length > 0)
    return {
      teaser: resized(teaser, shapes, size),
      result: `Made the ${shapes[0]!.name.toLowerCase()} ${size > 1 ? "larger" : "smaller"}`,
    };
  const scene = sceneOf(teaser, note);
  const wanted = note.kind === "piece" ? teaser.scenes : [scene];
  const { change, result } = changeFor(text, el?.id ?? "");
  return {
    teaser: { ...teaser, scenes: teaser.scenes.map((one) => (wanted.includes(one) ? change(one) : one)) },
    result,
  };
}

function changeFor(text: string, elementId: string) {
  const quoted = quotedIn(text);
  // The patterns are bound only at their start, so "slower" and "longer" count as well. 0 stands
  // for no word about pace.
  const pace = /\b(slow|calm|long)/i.test(text) ? 1.25 : /\b(fast|quick|short)/i.test(text) ? 0.8 : 0;
  const size = sizeIn(text);
  const colour = Object.keys(colours).find((name) => new RegExp(`\\b${name}`, "i").test(text));
  // Quoted words come first, so a note such as “Big news” in quotes sets the text and doesn't
  // enlarge it.
  if (quoted) {
    const field = elementId.endsWith("-detail") ? "detail" : "line";
    return { change: (scene: Scene) => ({ ...scene, [field]: quoted }), result: `Now it says “${quoted}”` };
  }
  if (size)
    return {
      change: (scene: Scene) => ({ ...scene, size: scene.size * size }),
      result: size > 1 ? "Made the words larger" : "Made the words smaller",
    };
  if (pace)
    return {
      // Kept to tenths of a second: 2.4 made quicker is 1.92, which becomes 1.9.
      change: (scene: Scene) => ({ ...scene, seconds: Math.round(scene.seconds * pace * 10) / 10 }),
      result: pace > 1 ? "Gave it more time" : "Made it quicker",
    };
  const sky = colour ? colours[colour]! : otherLight;
  return {
    change: (scene: Scene) => ({ ...scene, sky, ink: colour === "dark" ? "#f6efe4" : scene.ink }),
    result: colour ? `Made it ${colour}` : "Gave it another light",
  };
}

/** How much larger or smaller something shall be; 0 when the words don't speak of size. */
function sizeIn(text: string): number {
  return /\b(big|large)/i.test(text) ? 1.25 : /\bsmall/i.test(text) ? 0.8 : 0;
}

/** The drawing that a note points at, or those that it names. */
function shapesMeant({ scenes }: Teaser, { el, text }: AskedNote): readonly Shape[] {
  // These ids are built as the page builds them for its paths, so "name-0" is the first shape of
  // the scene "name". Both places have to change together.
  const pointed = scenes.flatMap(({ seg, shapes }) =>
    shapes.filter((_, index) => el?.id === `${seg}-${index}`),
  );
  if (pointed.length > 0) return pointed;
  // The whole name has to appear: "cup" alone finds the Cup, but not the Oatmeal cup.
  return scenes
    .flatMap(({ shapes }) => shapes)
    .filter(({ name }) => new RegExp(`\\b${name}\\b`, "i").test(text));
}

function resized(teaser: Teaser, meant: readonly Shape[], by: number): Teaser {
  const scenes = teaser.scenes.map((scene) => ({
    ...scene,
    shapes: scene.shapes.map((shape) =>
      meant.includes(shape) ? { ...shape, size: (shape.size ?? 1) * by } : shape,
    ),
  }));
  return { ...teaser, scenes };
}

function addMoment(teaser: Teaser, add: NonNullable<AskedNote["add"]>, text: string): Revised {
  const words = quotedIn(text) ?? text;
  const { scenes } = teaser;
  if (add.mode === "overlay") {
    const scene = sceneOf(teaser, { t: add.at });
    const changed = scenes.map((one) => (one === scene ? { ...one, detail: words } : one));
    return { teaser: { ...teaser, scenes: changed }, result: `Put it over “${scene.title}”` };
  }
  let end = 0;
  // Counts the scenes that are over by then, with a little room for sums of fractions. At 3.2 the
  // first scene has ended and the second ends at 6.6, so the new one goes in at index 1.
  const before = scenes.filter(({ seconds }) => (end += seconds) <= add.at + 0.05).length;
  // The look is taken from the scene before, or from the first one when the moment is at the very
  // start. The piece needs at least one scene.
  const like = scenes[Math.max(0, before - 1)]!;
  const added: Scene = {
    ...like,
    seg: `added-${scenes.length + 1}`,
    title: words.slice(0, 40),
    line: words.slice(0, 24),
    detail: "",
    seconds: 2,
    shapes: [],
  };
  return {
    teaser: { ...teaser, scenes: scenes.toSpliced(before, 0, added) },
    result: "Added two seconds for it",
  };
}

/**
 * The scene that was pointed at wins over the time. A time at or past the end gives the last
 * scene.
 */
function sceneOf({ scenes }: Teaser, { el, t }: Pick<AskedNote, "el" | "t">): Scene {
  let end = 0;
  return (
    scenes.find(({ seg }) => seg === el?.seg) ??
    scenes.find(({ seconds }) => (end += seconds) > t) ??
    scenes.at(-1)!
  );
}

function quotedIn(text: string): string | undefined {
  return /[“"]([^”"]+)[”"]/.exec(text)?.[1];
}
