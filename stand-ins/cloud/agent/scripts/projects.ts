/*
 * Runs the larger pieces of work for the film as tasks, from both ends. The exported functions are
 * the side of the chat: they start a task under a job name, wait for it and then speak about what
 * it made. The table jobs is the side of the task: the entry with that name does the work and
 * hands its summary, and where there are files its outputs, to finish. The two sides meet only in
 * job names, paths and what madeIn finds, so a change to one of these has to be made on both.
 */
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { cutFilm, sampleFilm } from "../film.ts";
import { makeFiles, plannedEdit, plannedPicture, plannedScene, present, writeText } from "../making.ts";
import { type Scene, writeOnPicture } from "../pictures.ts";
import { readFile } from "../place.ts";
import { pots, throwPot } from "../pottery.ts";
import { ask } from "../questions.ts";
import { melody } from "../sounds.ts";
import { drawStoryboard } from "../storyboard.ts";
import { awaitTasks, finish, haveLook, madeIn, messageTask, startTasks, stopTask } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { drawIdea } from "./ideas.ts";
import { link } from "./links.ts";
import { renderVideo } from "./motion.ts";
import { findTone, writePriceList } from "./pages.ts";
import { cutSequence } from "./sequence.ts";

/**
 * Has no slash in front, unlike its namesake in papers.ts; each path here adds its own.
 */
const folder = "Kiln & Co";
/**
 * The film job saves under this path and makeFilm links to it, so both read it from here.
 */
const previewPath = `/${folder}/Film/Preview.mp4`;
/**
 * Only the link uses this. The storyboard job plans its picture from the title “Storyboard” and
 * the folder, so a new title there needs a new path here.
 */
const storyboardPath = `/${folder}/Storyboard.png`;
/**
 * 4 seconds at 24 frames make the 96 frames that the film job counts through and names in its
 * summary.
 */
const preview = { seconds: 4, framesPerSecond: 24 };

/**
 * Has to agree with where the posters job puts its scenes, since namePoster looks for the file
 * here and the link in makePosters leads here.
 */
function posterPath(scene: Scene): string {
  return `/${folder}/Posters/${scene}.png`;
}

/**
 * The brief is what the task is told, and job picks the entry of jobs that carries it out. The key
 * there is a plain string to the type checker, so a misspelt name isn't caught by that table.
 */
export async function makePosters(work: Work): Promise<void> {
  const taskIds = await startTasks(
    work,
    "Three posters, then. I’ll start a task for them, so that you can watch.",
    [
      {
        title: "Three posters for Kiln & Co",
        brief:
          "# Three posters\n\nDraw three upright posters of stoneware cups: morning light, three glazes, out of the kiln. Save them in the project’s folder.",
        job: "posters",
      },
    ],
  );
  await awaitTasks(work, taskIds);
  // One task was started, so its id is the first. Nothing made is an expected outcome, for
  // instance when the pictures weren't allowed, and then there must be no link and no offer to put
  // a name on a poster.
  if (madeIn(work, taskIds[0]!).length === 0) {
    await work.say("Then there are no posters for now. Tell me when I should draw them.");
    return;
  }
  await work.offer(
    `Your posters are ready, and saved in your files. My favourite is ${link(posterPath("Morning light"))}: it leaves room for a line of text at the top.

Shall I put the name there?`,
    { text: "Put the name on the poster" },
  );
}

/** Has the name put on the poster that leaves room for it. */
export async function namePoster(work: Work): Promise<void> {
  const path = posterPath("Morning light");
  // The job edits a picture that is already there, so without one no task is started, and the
  // offer leads back to making the posters.
  if (!readFile(work, path)) {
    await work.offer("There are no posters yet. Shall I make three?", { text: "Make three posters" });
    return;
  }
  const taskIds = await startTasks(work, "The name goes into the sky, where it’s quiet.", [
    { title: "Name on the poster", brief: "Write the name at the top of the poster.", job: "poster-name" },
  ]);
  await awaitTasks(work, taskIds);
  await work.say(
    madeIn(work, taskIds[0]!).length > 0
      ? `${link(path)} is done. How it was before is in its version history.`
      : "Then the poster stays as it is.",
  );
}

export async function makeStoryboard(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "Six frames should be enough to see whether it holds.", [
    {
      title: "Storyboard",
      brief: "Draw a storyboard of six frames for the thirty seconds of the script.",
      job: "storyboard",
    },
  ]);
  await awaitTasks(work, taskIds);
  // Without a storyboard the offer below would point to a picture that doesn't exist, so the chat
  // stops here.
  if (madeIn(work, taskIds[0]!).length === 0) {
    await work.say("Then the script has to do for now. Tell me when I should draw it.");
    return;
  }
  await work.offer(
    `${link(storyboardPath)} is there. Press it to leave a note on a frame.

Shall I make the opening from it?`,
    { text: "Make the opening" },
  );
}

export async function makeJingle(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "A few notes, plucked and warm. Give me a moment.", [
    { title: "A short melody", brief: "Write a melody of eight notes that ends open.", job: "jingle" },
  ]);
  // The jingle job has no makeFiles step that could come back empty, so the closing words don't
  // depend on madeIn. The same goes for the vase and the skill.
  await awaitTasks(work, taskIds);
  await work.say("There it is: eight notes that end on a question. It should sit well under the last shot.");
}

export async function throwVase(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "A vase it is. I’ll throw one, and a bowl to go with it.", [
    {
      title: "A vase in 3D",
      brief: "Throw a vase with a narrow neck, glazed in terracotta, and a bowl to go with it.",
      job: "vase",
    },
  ]);
  await awaitTasks(work, taskIds);
  await work.say("Here’s the vase, and its bowl. Open them to turn them around.");
}

export async function writeSkill(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "Something to keep, then. I’ll write it down as a skill.", [
    { title: "A skill for captions", brief: "Write down how the studio words its captions.", job: "skill" },
  ]);
  await awaitTasks(work, taskIds);
  await work.say("The skill is there. Try it with any picture.");
}

export async function makeFilm(work: Work): Promise<void> {
  const taskIds = await startTasks(work, "I’ll render a preview. Open the task to watch it run.", [
    {
      title: "Preview of the spring film",
      brief: "Render a preview of the film at half size and check that it plays.",
      job: "film",
    },
  ]);
  await awaitTasks(work, taskIds);
  // Guards the link to the preview. The closing words below retell the two tries of the film job,
  // the first with a missing folder, and have to follow it if its steps change.
  if (madeIn(work, taskIds[0]!).length === 0) {
    await work.say("Then there is no preview for now. Tell me when I should render it.");
    return;
  }
  await work.say(
    `The preview is ready: ${link(previewPath)}. The first try stumbled over a missing folder; the second went through.`,
  );
}

export async function leadTeam(work: Work): Promise<void> {
  // The ids are taken in the order of the list, so moving an entry would stop the wrong task.
  // Inside this function, references is a task id and hides the table of the same name further
  // down.
  const [references = "", lines = "", edit = ""] = await startTasks(
    work,
    "Three people’s worth of work. I’ll split it up.",
    [
      { title: "Collect references", brief: "Find five films with the same quiet pace.", job: "references" },
      { title: "Write the opening line", brief: "Write one line of at most six words.", job: "line" },
      { title: "Cut a rough edit", brief: "Cut the takes we have into a first edit.", job: "edit" },
    ],
  );
  await messageTask(
    work,
    "The edit should know about the pace.",
    edit,
    "Keep every cut longer than three seconds.",
  );
  // Lets the edit get under way before it is stopped. Each of its three commands prints its pieces
  // 6,000 milliseconds apart, so four seconds are short beside them.
  await work.pause(4_000);
  await stopTask(work, "The takes aren’t ready for an edit yet, so I’ll stop that one.", edit);
  // The edit is left out because it has just been stopped. The line job asks a question of its
  // own, so this wait can last as long as that question stays open.
  await awaitTasks(work, [references, lines]);
  await work.say(
    "The references are in, and we have an opening line. The edit can wait until the takes are sorted.",
  );
}

export async function takeFreshLook(work: Work): Promise<void> {
  await haveLook(work, "I’ve looked at this for too long. Somebody else should see it with fresh eyes.", {
    title: "Fresh look",
    brief: "Look at the posters as if you saw them for the first time. What is off?",
    job: "look",
  });
  // Retells the finding that the look job hands to finish; the text isn't read from the task, so
  // the two have to be kept alike.
  await work.say(
    "The fresh look found one thing: the steam in the first picture is a little strong. I’d soften it.",
  );
}

/** Saves and shows the beginning of the film. */
async function showFilm(work: Work, path: string, title: string, seconds: number): Promise<void> {
  // Cutting and presenting share one step, so the film is shown only after the cut has succeeded.
  // The seconds serve as the end of the cut and as the stated length, which keeps the two equal.
  await work.once(async () => {
    const facts = { path, title, durationSeconds: seconds, resolution: sampleFilm.resolution };
    present(work, await cutFilm(0, seconds), facts);
    return true;
  });
}

/**
 * The lengths run from 21 to 38 seconds, which is what the summary of the references job means by
 * “between twenty and forty”. The brief in leadTeam asks for five films, one for each row.
 */
const references = `# References

| Film | Seconds | What to take from it |
|---|---|---|
| One table | 30 | It never leaves the room |
| Steam | 24 | The light comes from behind |
| Hands | 38 | No face, and you know them all the same |
| Before seven | 21 | The first sound comes late |
| Two of a kind | 32 | The cups are never quite alike |
`;

/** What tasks do, by the name of their job. */
export const jobs: Readonly<Record<string, (work: Work, reading: Reading) => Promise<void>>> = {
  posters: async (work) => {
    await work.act("I’ll look at the brief first.", [
      { name: "search_files", step: { kind: StepKind.SEARCH } },
      { name: "read_guide", step: { kind: StepKind.GUIDE, subject: "poster" } },
    ]);
    // Three planned files under one request, matching “Make 3 pictures”. An empty list back means
    // that none was made.
    const outputs = await makeFiles(work, "The brief wants the cups to be the story. One scene per poster.", {
      title: "Three posters",
      detail: "Make 3 pictures",
      doing: "drawing",
      files: (["Morning light", "Three glazes", "Out of the kiln"] as const).map((scene) =>
        plannedScene(scene, `/${folder}/Posters`),
      ),
    });
    // Finishes the task in both cases, so that makePosters isn't left waiting. The empty outputs
    // go along with a summary that says why.
    await finish(work, "", {
      outputs,
      summary:
        outputs.length > 0
          ? "Three upright posters, 1200 × 1500, each with a light of its own."
          : "The pictures weren’t allowed, so nothing was made.",
    });
  },

  "poster-name": async (work) => {
    const path = posterPath("Morning light");
    // The same path is given as source and as target, so the named picture takes the place of the
    // old one, and links to the poster still lead to it.
    const outputs = await makeFiles(work, "Brown on peach, as on the cups.", {
      title: "Name on the poster",
      detail: "Edit 1 picture",
      doing: "editing",
      files: [plannedEdit(work, path, path, (picture) => writeOnPicture(picture, "Kiln & Co"))],
    });
    await finish(work, "", {
      outputs,
      summary: outputs.length > 0 ? "The poster has its name." : "The poster stays without a name.",
    });
  },

  storyboard: async (work) => {
    const outputs = await makeFiles(work, "One frame for each thing that happens.", {
      title: "Storyboard",
      detail: "Make 1 picture",
      doing: "drawing",
      files: [plannedPicture("Storyboard", `/${folder}`, drawStoryboard)],
    });
    // As with the posters, a refusal still ends the task, with no outputs and a summary that says
    // so.
    await finish(work, "", {
      outputs,
      summary: outputs.length > 0 ? "Six frames for thirty seconds." : "The storyboard wasn’t allowed.",
    });
  },

  idea: drawIdea,

  "teaser-video": renderVideo,

  jingle: async (work) => {
    // One path for the saved sound, the step that shows it and the output; if they differed, the
    // task would show a file that isn't there.
    const path = `/${folder}/Sound/Eight notes.wav`;
    await work.once(async () => {
      await work.pause(2_000);
      // Eight numbers for the eight notes that the title, the brief and the summary speak of. The
      // length of 3.8 seconds is set by hand, so other notes may need another one.
      present(work, melody([0, 7, 12, 16, 14, 7, 9, 11]), {
        path,
        title: "Eight notes",
        durationSeconds: 3.8,
      });
      return true;
    });
    await work.act("Here’s how it sounds.", [
      { name: "show_result", step: { kind: StepKind.SHOW, subject: "Eight notes", path } },
    ]);
    await finish(work, "", {
      summary: "A melody of eight notes, a little under four seconds.",
      outputs: [{ path, title: "Eight notes" }],
    });
  },

  skill: async (work) => {
    // The names are the keys, and both the outputs and the saving go through them, so a further
    // file needs only an entry here. SKILL.md begins with its dashes right after the backtick,
    // because front matter has to start on the first line.
    const files = {
      "SKILL.md": `---
name: studio-captions
description: Words captions the way the studio does. Use it for every picture that goes out.
---

# Captions

One line, at most eight words. Name the glaze, never the price.
`,
      "examples.md": "- Cups for slow mornings\n- Sage, thrown in spring\n",
    };
    const outputs = Object.keys(files).map((name) => ({
      path: `/Skills/studio-captions/${name}`,
      title: "",
    }));
    await work.once(async () => {
      await work.pause(2_000);
      // Both files are presented within the same step, after one pause, so the skill appears as a
      // whole.
      for (const [name, text] of Object.entries(files))
        present(work, Buffer.from(text), { path: `/Skills/studio-captions/${name}`, title: name });
      return true;
    });
    await finish(work, "", { summary: "A skill for captions, with two examples.", outputs });
  },

  prices: writePriceList,

  tone: findTone,

  vase: async (work) => {
    // Each object gives the path and title for presenting and is listed again as an output, so the
    // two can't drift apart.
    const vase = { path: `/${folder}/Models/Vase.glb`, title: "Vase" };
    const bowl = { path: `/${folder}/Models/Bowl.glb`, title: "Bowl" };
    await work.once(async () => {
      await work.pause(2_000);
      present(work, throwPot(pots.vase), vase);
      present(work, throwPot(pots.bowl), bowl);
      return true;
    });
    // The height and shape are plain words, not read from the pots; a change to pots.vase has to
    // be carried over by hand.
    await finish(work, "", {
      summary: "A vase with a narrow neck, 21 centimetres tall, and a shallow bowl.",
      outputs: [vase, bowl],
    });
  },

  sequence: cutSequence,

  film: async (work) => {
    const total = preview.seconds * preview.framesPerSecond;
    // One line for every fourth frame: 96 / 4 gives 24 lines, from “rendered 4 of 96” to “rendered
    // 96 of 96”. Each ends in a carriage return, so a terminal writes the next one over it. The
    // total should divide by 4, or the count stops short of it.
    const frames = Array.from(
      { length: total / 4 },
      (_, index) => `rendered ${(index + 1) * 4} of ${total} frames\r`,
    );
    // The times look uneven but are the same on each run: 0, 37, 74, then 111 % 90 = 21, and they
    // stay below 90.
    const log = Array.from(
      { length: 400 },
      (_, index) => `frame ${index + 1}: ok, ${(index * 37) % 90} ms\n`,
    );
    // Shared by both tries, so that the second is plainly the same command as the first.
    const render = { name: "render", arguments: { command: "render film --half" } };
    const input = "render film --half";
    // The render is meant to fail here: it ends with exit code 2 and is marked as failed, which
    // gives the next act its reason to try again.
    await work.act("First a look at the tools.", [
      {
        name: "check_packages",
        step: { kind: StepKind.PACKAGES, subject: "renderer, ffmpeg" },
        output: { pieces: ["renderer 4.2\n", "ffmpeg 7.1\n"] },
      },
      {
        ...render,
        step: { kind: StepKind.RENDER, description: "Render the preview", input },
        output: { pieces: ["render: no folder named takes\n"], everyMs: 1_200, exitCode: 2 },
        failed: true,
      },
    ]);
    // The piece after the progress lines starts with a line break, so that it doesn't overwrite
    // the last of them. The check comes second because it reads the file that the render has just
    // written.
    await work.act("The folder was missing. I’ve made it; once more.", [
      {
        ...render,
        step: { kind: StepKind.RENDER, description: "Render the preview", input, render: true },
        output: { pieces: [...frames, `\nwrote Preview.mp4, ${total} frames\n`], everyMs: 350 },
      },
      {
        name: "run_command",
        arguments: { command: "check Preview.mp4 --each-frame" },
        step: { kind: StepKind.COMMAND, input: "check Preview.mp4 --each-frame" },
        output: { pieces: log, everyMs: 10 },
      },
    ]);
    // Saves the file itself; the steps above only print that it was written. It has to come before
    // finish, which lists the path as an output.
    await showFilm(work, previewPath, "Preview", preview.seconds);
    await finish(work, "", {
      summary: `The preview has ${total} frames, and every one of them is sound.`,
      outputs: [{ path: previewPath, title: "Preview" }],
    });
  },

  references: async (work) => {
    await work.act("", [
      {
        name: "search_web",
        step: { kind: StepKind.WEB_SEARCH, subject: "quiet product films" },
        lastsMs: 3_000,
      },
    ]);
    const path = `/${folder}/References.md`;
    await writeText(work, "", { path, title: "References", text: references });
    await finish(work, "", {
      summary: "Five films, all between twenty and forty seconds, none with a voice.",
      outputs: [{ path, title: "References" }],
    });
  },

  line: async (work) => {
    const answer = await ask(work, "I have two that I like.", {
      question: "Which opening line do you prefer?",
      options: [{ label: "Cups for slow mornings" }, { label: "Made by hand. Held by yours." }],
    });
    // Drops one full stop at the end, since the sentence brings its own: “Made by hand. Held by
    // yours.” keeps the dot in the middle and loses the last. Without an answer the task still
    // finishes, and leaves the choice open.
    await finish(work, "", {
      summary: answer
        ? `The opening line: “${answer.replace(/\.$/, "")}”.`
        : "Two lines to choose from, later.",
    });
  },

  edit: async (work) => {
    // Each command is awaited before the next begins, so a stop from leadTeam can fall between
    // them and leave no film behind.
    for (const description of ["Sort the takes", "Find the best ten", "Cut them together"])
      await work.act("", [
        {
          name: "run_command",
          arguments: { command: "edit --next" },
          step: { kind: StepKind.VIDEO, description, input: "edit --next" },
          output: { pieces: ["…\n", "done\n"], everyMs: 6_000 },
        },
      ]);
    const path = `/${folder}/Film/Rough edit.mp4`;
    // Uses the whole length of the sample film, where the preview takes only its first 4 seconds;
    // the summary reads the same number.
    await showFilm(work, path, "Rough edit", sampleFilm.seconds);
    await finish(work, "", {
      summary: `A rough edit of ${sampleFilm.seconds} seconds.`,
      outputs: [{ path, title: "Rough edit" }],
    });
  },

  look: async (work) => {
    await work.act("", [
      { name: "look_at_picture", step: { kind: StepKind.IMAGE, note: "the first poster" } },
    ]);
    // Unlike the other jobs here, this one passes a verdict with its findings as a fourth
    // argument, and it lists no outputs because a look makes no files.
    await finish(
      work,
      "",
      { summary: "Strong pictures with one distraction." },
      {
        verdict: "needs_fixes",
        findings: [{ problem: "The steam in the first picture is a little strong." }],
      },
    );
  },
};
