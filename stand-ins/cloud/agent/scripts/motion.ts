import { createHash } from "node:crypto";
import type { JsonObject, JsonValue } from "@bufbuild/protobuf";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { request } from "../consent.ts";
import { present } from "../making.ts";
import { type AskedNote, revise } from "../motion/revise.ts";
import { drawStoryboard } from "../motion/teaser-frames.ts";
import { teaserOf, teaserPage } from "../motion/teaser-page.ts";
import { renderTeaser } from "../motion/teaser-video.ts";
import { firstTeaser, type Teaser } from "../motion/teaser.ts";
import { readFile, saveFile } from "../place.ts";
import { melody } from "../sounds.ts";
import { awaitTasks, finish, startTasks } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import { buildPage, presentPage, savePage } from "../ui-pages.ts";
import type { Work } from "../work.ts";
import { rendererSetup } from "./renderer.ts";

/** What the app asks for about a piece. */
type MotionRequest =
  | { readonly action: "apply"; readonly file: string; readonly notes: readonly AskedNote[] }
  | { readonly action: "render"; readonly file: string; readonly page: string; readonly version: number };

interface NotesFile {
  readonly notes: readonly (AskedNote & { readonly status: string; readonly [fact: string]: unknown })[];
  readonly restores: readonly JsonObject[];
  readonly renders: readonly JsonObject[];
}

const folder = "motion/launch-teaser";
const piecePath = `${folder}/index.html`;
const notesPath = `${folder}/motion.json`;
const tune = [0, 7, 12, 7, 3, 10, 15, 10, 5, 12, 17, 12, 7, 14, 19, 14];
/** The piece counts 30 frames a second, of which the renderer draws every third. */
const framesPerPicture = 3;

/** Makes a motion piece of a few seconds, with sound. */
export async function makeTeaser(work: Work): Promise<void> {
  await work.once(async () => {
    saveFile(work, `${folder}/music/theme.wav`, melody(tune, 0.55));
    await saveStoryboard(work, firstTeaser);
    return true;
  });
  await buildPage(work, "Three scenes and a name. I’ll set them in motion.", pageOf(firstTeaser));
  await work.say(
    "Here’s the teaser. Press Edit to point at whatever should change, and export it once you like it.",
  );
}

/** Gives what a message asks for about a motion piece, if it does. */
export function motionRequestIn(value: JsonValue | undefined): MotionRequest | undefined {
  const isObject = typeof value === "object" && value !== null && !Array.isArray(value);
  return isObject ? (value["motion"] as MotionRequest | undefined) : undefined;
}

export async function reviseMotion(work: Work, { text, value }: Reading): Promise<void> {
  const asked = motionRequestIn(value)!;
  if (asked.action === "apply") await applyNotes(work, asked);
  else await renderVersion(work, asked, /renderer installed now/.test(text));
}

async function applyNotes(work: Work, { file, notes }: Extract<MotionRequest, { action: "apply" }>) {
  const asked = new Set(notes.map(({ id }) => id));
  const mark = (change: (note: NotesFile["notes"][number]) => NotesFile["notes"][number]) =>
    changeNotes(work, file, (all) => ({
      ...all,
      notes: all.notes.map((one) => (asked.has(one.id) && one.status !== "removed" ? change(one) : one)),
    }));
  await work.once(() => mark((one) => ({ ...one, status: "working" })));
  await work.act("I’ll work your notes in.", [
    { name: "edit_piece", step: { kind: StepKind.NOTES }, lastsMs: 2_500 },
  ]);
  const { teaser, outcomes } = await work.once(() => {
    let current = savedTeaser(work, piecePath);
    const results: Record<string, { status: string; reason?: string; result?: string }> = {};
    for (const note of notes) {
      const revised = revise(current, note);
      if ("teaser" in revised) current = revised.teaser;
      results[note.id] =
        "reason" in revised
          ? { status: "failed", reason: revised.reason }
          : { status: "done", result: revised.result };
    }
    return { teaser: current, outcomes: results };
  });
  const isChanged = Object.values(outcomes).some(({ status }) => status === "done");
  const savedAs = isChanged ? await work.once(() => savePage(work, pageOf(teaser))) : "";
  await work.once(async () => {
    if (isChanged) await saveStoryboard(work, teaser);
    return mark((one) => ({ ...one, ...outcomes[one.id] }));
  });
  if (isChanged) await presentPage(work, pageOf(teaser), savedAs);
  await work.say(
    isChanged ? "Your notes are in. It plays beside the chat." : "I couldn’t do that; the note says why.",
  );
}

async function renderVersion(
  work: Work,
  { file, page, version }: Extract<MotionRequest, { action: "render" }>,
  wantsInstall: boolean,
): Promise<void> {
  const install = wantsInstall ? " Install the renderer anew." : "";
  const taskIds = await startTasks(work, "I’ll have the video made.", [
    { title: `Video of v${version}`, brief: `Render ${page} as an MP4.${install}`, job: "teaser-video" },
  ]);
  await awaitTasks(work, taskIds);
  const isDone = readNotes(work, file).renders.some(({ v, state }) => v === version && state === "done");
  await work.say(
    isDone
      ? "Your video is ready."
      : "Without the renderer I can’t make a video. Tell me when I should ask again.",
  );
}

/** Renders the page that the brief names; the renderer is installed first when it is missing. */
export async function renderVideo(work: Work, { text }: Reading): Promise<void> {
  const [page = "", version] = /\S+\/v(\d+)\.html/.exec(text) ?? [];
  const isFirst = readNotes(work, notesPath).renders.every(({ state }) => state !== "done");
  if ((isFirst || text.includes("anew")) && !(await installRenderer(work))) {
    await finish(work, "", { summary: "The renderer wasn’t allowed, so there is no video." });
    return;
  }
  const teaser = savedTeaser(work, page);
  const output = {
    path: `${folder}/renders/launch-teaser-v${version}.mp4`,
    title: `Launch teaser v${version}`,
  };
  await work.act("The renderer is here.", [
    {
      name: "render",
      step: { kind: StepKind.RENDER, description: `Render v${version}`, input: `render ${page}` },
      output: { pieces: rendering(work, teaser, output), everyMs: 0 },
    },
  ]);
  await work.once(() =>
    changeNotes(work, notesPath, (all) => ({
      ...all,
      renders: all.renders.map((one) =>
        one["state"] === "queued" && one["v"] === Number(version)
          ? { ...one, state: "done", path: output.path }
          : one,
      ),
    })),
  );
  await finish(work, "", { summary: "The whole piece as a video.", outputs: [output] });
}

/** Prints how far the render is, and saves the video at its end. */
async function* rendering(
  work: Work,
  teaser: Teaser,
  facts: { readonly path: string; readonly title: string },
): AsyncGenerator<string> {
  const video = renderTeaser(teaser);
  for (;;) {
    const step = await video.next();
    if (step.done) {
      present(work, step.value, facts);
      return;
    }
    const { done, total } = step.value;
    yield `rendered ${done * framesPerPicture} of ${total * framesPerPicture} frames\n`;
  }
}

async function installRenderer(work: Work): Promise<boolean> {
  const state = await request(work, "To make a video I need a renderer here.", rendererSetup);
  return state === "approved";
}

function savedTeaser(work: Work, page: string): Teaser {
  return teaserOf(readFile(work, page)?.toString() ?? "") ?? firstTeaser;
}

function pageOf(teaser: Teaser) {
  return { path: piecePath, title: teaser.title, html: teaserPage(teaser) };
}

async function saveStoryboard(work: Work, teaser: Teaser): Promise<void> {
  const digest = createHash("sha256").update(teaserPage(teaser)).digest("hex");
  const { facts, jpeg } = await drawStoryboard(teaser, digest);
  // Who finds the description finds its picture, too.
  saveFile(work, `${folder}/check/storyboard.jpg`, jpeg);
  saveFile(work, `${folder}/check/storyboard.json`, Buffer.from(JSON.stringify(facts)));
}

/** Reads and writes in one go, so that nothing the person saves gets lost. */
function changeNotes(work: Work, file: string, change: (all: NotesFile) => NotesFile): true {
  saveFile(work, file, Buffer.from(`${JSON.stringify(change(readNotes(work, file)), null, 2)}\n`));
  return true;
}

function readNotes(work: Work, file: string): NotesFile {
  const text = readFile(work, file)?.toString();
  return { notes: [], restores: [], renders: [], ...(text && (JSON.parse(text) as Partial<NotesFile>)) };
}
