/*
 * Makes the opening of a film with everything that belongs to it, and changes the light of
 * pictures afterwards. makeSequence starts a task, waits for it and judges by the files made there
 * what to say; cutSequence makes those files, first the vase, melody and rough cut, then the
 * stills and shots that may be turned down. The list of shots and the length of one are shared by
 * the plan, the rendered shots and the joined film, which keeps their times and paths in step.
 * changeLight works on its own: it finds the picture meant and saves an edit at the same path.
 */
import { create } from "@bufbuild/protobuf";
import { StepKind, TurnPreviewSchema, WorkFileKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { readSample } from "../../files/sample-contents.ts";
import { cutFilm, sampleFilm } from "../film.ts";
import { makeFiles, plannedEdit, type PlannedFile, plannedScene, present, presentUpload } from "../making.ts";
import { lightNames, relight } from "../pictures.ts";
import { saveFile } from "../place.ts";
import { pots, throwPot, throwPotForRoom } from "../pottery.ts";
import { melody } from "../sounds.ts";
import { creditsFor, nanousdPerCredit } from "../spending.ts";
import { awaitTasks, finish, madeIn, startTasks } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";

const folder = "/Kiln & Co/Opening";

/**
 * The order here is the order in time. Each id is also a file name under final/v1 and an id in the
 * saved plan, so changing one changes both. The number of shots is written out by hand in several
 * messages as well, which a fourth shot would have to follow.
 */
const shots = [
  {
    id: "cup",
    title: "The sage cup, close",
    action: "Leaf shadows move over the table.",
    camera: "Slow drift",
  },
  {
    id: "pair",
    title: "Its sister beside it",
    action: "The cream cup comes into view.",
    camera: "Slow drift",
  },
  { id: "table", title: "The whole table", action: "Vase and plate in morning sun.", camera: "Pull back" },
] as const;
/**
 * The film is shared out evenly: six seconds over three shots gives 2 seconds each. Another shot
 * would shorten the others and not lengthen the film.
 */
const shotSeconds = sampleFilm.seconds / shots.length;

export async function makeSequence(work: Work): Promise<void> {
  const taskIds = await startTasks(
    work,
    "An opening in three shots, with stills, a melody and the vase. I’ll start a task, so that you can look through everything.",
    [
      {
        title: "Opening of the spring film",
        brief:
          "# The opening\n\nThree shots of two seconds: first a rough cut, then the real one. Add stills for the pitch, a short melody and the vase as a 3D model.",
        job: "sequence",
      },
    ],
  );
  // What the task made can only be judged once it has ended, so this wait has to come before
  // madeIn.
  await awaitTasks(work, taskIds);
  // "Opening" is the title that cutSequence gives the joined film. If it is absent, the paid part
  // was not made, and the reply mentions just the rough cut and the melody. The two titles must
  // stay the same. The first id is there because one task was started.
  if (!madeIn(work, taskIds[0]!).some(({ title }) => title === "Opening")) {
    await work.say("There is a rough cut and a melody. Tell me when I may make the rest.");
    return;
  }
  await work.offer(
    `The opening is ready: three shots, six seconds. Open it to see how each was made.

Shall I plan the shoot next?`,
    { text: "Write the schedule" },
  );
}

/** Makes something of every kind: stills and an edit of one, a sound, a 3D model, a rough cut and the final one. */
export async function cutSequence(work: Work): Promise<void> {
  await checkVase(work);
  const roughCut = { path: `${folder}/previz/previz.mp4`, title: "Rough cut" };
  // These files are made before anything is asked for in makeFiles, so they exist even when the
  // stills and shots are turned down. The plan is saved without being presented.
  await work.once(async () => {
    present(work, throwPot(pots.vase), { path: `${folder}/Vase.glb`, title: "Vase" });
    present(work, await throwPotForRoom(pots.vase), {
      path: `${folder}/Vase.usdz`,
      title: "Vase for your room",
    });
    present(work, melody([0, 7, 12, 16, 14, 7]), { path: `${folder}/Melody.wav`, title: "Melody" });
    saveFile(work, `${folder}/sequence.json`, Buffer.from(JSON.stringify(plan(), undefined, 2)));
    // This first version of the rough cut holds only the span of the first shot, from 0 to
    // shotSeconds. The whole film takes its place at the same path further down.
    const small = { video: await cutFilm(0, shotSeconds), poster: readSample("two-cups.webp") };
    presentUpload(work, small, roughCut);
    return true;
  });
  // These steps point to files by path, so they follow the block that presents them and must use
  // the same paths.
  await work.act("The vase has its shape, and the shots have their order.", [
    {
      name: "show_result",
      step: {
        kind: StepKind.SHOW,
        subject: "Vase",
        path: `${folder}/Vase.glb`,
        note: "Thrown from the sketch, 21 centimetres tall.",
        details: [{ name: "glaze", text: "terracotta" }],
      },
    },
    {
      name: "show_result",
      step: { kind: StepKind.SHOW, subject: "Vase for your room", path: `${folder}/Vase.usdz` },
    },
    { name: "show_result", step: { kind: StepKind.SHOW, subject: "Melody", path: `${folder}/Melody.wav` } },
    {
      name: "show_result",
      step: {
        kind: StepKind.SHOW,
        subject: roughCut.title,
        path: roughCut.path,
        note: "Only the timing counts here.",
        details: [
          { name: "fps", text: "24" },
          { name: "length", text: `${sampleFilm.seconds}s` },
        ],
      },
    },
  ]);
  // Files that build on others stand after them: the evening picture is an edit of the morning
  // one, and the joined film names the three shots as its sources. The detail counts two scenes
  // and one edit as 3 pictures, plus 3 shots; the joined film costs nothing and is not counted.
  const outputs = await makeFiles(work, "Now the stills and the real shots.", {
    title: "Stills and shots",
    detail: "Make 3 pictures and 3 shots",
    doing: "making",
    files: [
      plannedScene("Morning light", folder),
      plannedEdit(work, `${folder}/Morning light.png`, `${folder}/Evening light.png`, (picture) =>
        relight(picture, "warmer"),
      ),
      plannedScene("Three glazes", folder),
      ...shots.map(({ id, title }, index) => plannedShot(id, title, index)),
      {
        path: `${folder}/final/v1/sequence.mp4`,
        title: "Opening",
        kind: WorkFileKind.VIDEO,
        step: "Join the shots",
        modelName: "Editor",
        nanousd: 0,
        // The bytes come from the finished sample and are not joined from the shots. The sources
        // repeat the path pattern of plannedShot, so both have to change together.
        make: async () => ({
          bytes: readSample(sampleFilm.file),
          relation: "from",
          sources: shots.map(({ id }) => ({ path: `${folder}/final/v1/${id}.mp4` })),
          sourceCount: shots.length,
          durationSeconds: sampleFilm.seconds,
          resolution: sampleFilm.resolution,
        }),
      },
    ],
  });
  // Presents the full film under the path and title of the rough cut, whether or not makeFiles
  // gave any outputs.
  await work.once(() => {
    present(work, readSample(sampleFilm.file), roughCut);
    return true;
  });
  // The vase and the melody are listed in either case, as they were made earlier. The filter drops
  // single shots such as final/v1/cup.mp4 but keeps final/v1/sequence.mp4, and leaves the stills
  // alone because they lie outside that folder.
  await finish(work, "", {
    summary:
      outputs.length > 0
        ? "An opening of six seconds, with stills and a melody. The vase is there too, in 3D."
        : "A rough cut and the vase in 3D. The rest wasn’t allowed.",
    outputs: [
      { path: `${folder}/Vase.glb`, title: "Vase" },
      { path: `${folder}/Melody.wav`, title: "Melody" },
      ...outputs.filter(({ path }) => !/\/final\/v1\/(?!sequence)/.test(path)),
    ],
  });
}

/**
 * Matches a light name as a whole word in any case. The names go into the pattern unescaped, so
 * they must not contain characters with a meaning in regular expressions. table.ts uses this to
 * choose changeLight.
 */
export const lightWords = new RegExp(`\\b(${lightNames.join("|")})\\b`, "i");

/** Changes the light of a picture that was made here or in a task, and saves it over itself. */
export async function changeLight(work: Work, { text }: Reading): Promise<void> {
  // The first name in the order of lightNames wins when a message holds several. The text is
  // lowered but the names are not, so they have to be in lower case to be found.
  const light = lightNames.find((name) => text.toLowerCase().includes(name)) ?? "warmer";
  // pictureMeant compares in lower case and relies on its caller to lower the text. An empty path
  // means that there is no picture, and leads to an offer instead of an edit.
  const path = await work.once(() => pictureMeant(work, text.toLowerCase()));
  if (!path) {
    await work.offer("I haven’t made a picture here yet. Shall I draw three posters?", {
      text: "Make three posters",
    });
    return;
  }
  const outputs = await makeFiles(work, `A little ${light}, then.`, {
    title: "New light",
    detail: "Edit 1 picture",
    doing: "editing",
    files: [plannedEdit(work, path, path, (picture) => relight(picture, light))],
  });
  await work.say(
    outputs.length > 0
      ? `It’s ${light} now: ${link(path)}. The earlier save is still there, to compare.`
      : "Then it stays as it is.",
  );
}

/** The picture that a message names or counts, or else the last one; empty when there is none. */
function pictureMeant({ cloud, thread }: Work, text: string): string {
  // Tasks come before the thread itself, so searches from the end reach the pictures presented in
  // the conversation first.
  const shown = [...cloud.threads.tasksOf(thread), thread].flatMap(({ view }) => view.presented);
  // The set keeps the first place of each path. If A, B and then A again were presented, the list
  // is A, B, and "the second poster" still means B after A was saved anew.
  const pictures = [...new Set(shown.map(({ path }) => path))].filter((path) => path.endsWith(".png"));
  const posters = pictures.filter((path) => text.includes("poster") && path.includes("/Posters/"));
  // "Second" gives index 1. Without a counting word the index is -1, which finds nothing, as does
  // a number beyond the last poster, and the next rule takes over.
  const counted = posters[["first", "second", "third"].findIndex((word) => text.includes(word))];
  // Strips the folder and the ending, so ".../Morning light.png" is found by "morning light" in
  // the message. With several matches the last one counts.
  const named = pictures.findLast((path) => text.includes(path.replace(/^.*\/|\.png$/g, "").toLowerCase()));
  // A counted poster goes before a named picture, then comes the last poster if posters were
  // mentioned. The final fallback searches shown, which still has repeats, so a picture presented
  // again counts as the latest.
  return (
    counted ?? named ?? posters.at(-1) ?? shown.findLast(({ path }) => path.endsWith(".png"))?.path ?? ""
  );
}

/** A look at the vase from the side, to see whether it stands straight. */
async function checkVase(work: Work): Promise<void> {
  const path = `${folder}/check/Vase.webp`;
  await work.once(() => {
    saveFile(work, path, readSample("terracotta-vase.webp"));
    return true;
  });
  // The same object is used to announce the call and to run it, so both speak of one step. Its
  // path names the file saved just above.
  const call = {
    name: "render_picture",
    step: { kind: StepKind.IMAGE, path, note: "Does it stand straight?" },
    result: { width: 1000, height: 1250 },
  };
  const [callId = ""] = await work.call("First a quick look at the vase.", [call]);
  // The preview takes the id of the call, so it can be set only after work.call has returned one,
  // and it is set before the call runs.
  await work.once(() => {
    const previews = [create(TurnPreviewSchema, { id: callId })];
    work.cloud.threads.updateTurn(work.thread, { previews });
    return true;
  });
  await work.run(callId, call);
}

/**
 * Plans one shot without cutting it yet: make is called later by makeFiles. With shots of 2
 * seconds, index 1 covers 2 to 4. The price is turned from credits into nanousd.
 */
function plannedShot(id: string, title: string, index: number): PlannedFile {
  return {
    path: `${folder}/final/v1/${id}.mp4`,
    title,
    kind: WorkFileKind.VIDEO,
    step: "Render the shots",
    modelName: "Motion 3",
    nanousd: creditsFor.shot * nanousdPerCredit,
    make: async () => ({
      bytes: await cutFilm(index * shotSeconds, (index + 1) * shotSeconds),
      durationSeconds: shotSeconds,
      resolution: sampleFilm.resolution,
    }),
  };
}

/**
 * Describes the film for sequence.json with the same times that plannedShot cuts by. Shots are
 * numbered from 1 while times count from 0, so the second shot has index 2, start_s 2 and, as a
 * part, end_s 4 when a shot lasts 2 seconds.
 */
function plan() {
  const times = (index: number) => ({ start_s: index * shotSeconds, duration_s: shotSeconds });
  return {
    title: "Opening",
    length_s: sampleFilm.seconds,
    shots: shots.map((shot, index) => ({ ...shot, index: index + 1, ...times(index) })),
    parts: shots.map(({ id }, index) => ({
      id,
      shots: [id],
      start_s: index * shotSeconds,
      end_s: (index + 1) * shotSeconds,
    })),
  };
}
