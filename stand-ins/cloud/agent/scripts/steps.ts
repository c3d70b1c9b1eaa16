/*
 * Plays through long runs of agent steps, and keeps or drops memories. doEverything and doResearch
 * hand prepared lists of calls to work.act, one list after the other, and close with a message or
 * an offer. Their calls come from step and command, which fill in name, timing and output so that
 * a list only states what differs. remember takes a single call in two halves, first announcing it
 * and then running it, and writes the memory down in between.
 */
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { noteMemory } from "../memory-file.ts";
import type { Reading } from "../thread.ts";
import type { Call, Work } from "../work.ts";
import { removePalette, savePalette } from "./library.ts";

/**
 * One pace for the whole file: how long a step lasts, and the interval given with a command's
 * output.
 */
const quickMs = 900;

/** Takes a step of every kind; one of them fails. */
export async function doEverything(work: Work): Promise<void> {
  // The web page that fails is an ordinary step with a failed mark and a message spread over it.
  // The run goes on regardless, and the next text refers to that page.
  await work.act("I’ll get my bearings first: what you have, what you know, and what others do.", [
    step(StepKind.SEARCH),
    step(StepKind.SPACE_FILES),
    step(StepKind.HISTORY),
    step(StepKind.NOTES),
    step(StepKind.GUIDES),
    step(StepKind.GUIDE, { subject: "film" }),
    step(StepKind.WEB_SEARCH, { subject: "how to film stoneware" }),
    {
      ...step(StepKind.WEB_PAGE, { subject: "glazes.example" }),
      failed: true,
      result: { message: "glazes.example didn’t answer within 10 seconds." },
    },
    step(StepKind.RESEARCH),
  ]);
  await work.act("One page didn’t answer, which is no loss. Now the tools.", [
    step(StepKind.COMPUTERS),
    step(StepKind.APPLICATIONS),
    step(StepKind.RUNTIME),
    step(StepKind.PACKAGES, { subject: "numpy, pillow" }),
    command(StepKind.COMMAND, "Counting the pictures", "ls *.png | wc -l", "3\n"),
    command(StepKind.SCRIPT, "Measuring the colours", "python colours.py", "warm 0.81\n"),
    command(
      StepKind.BLENDER,
      "Setting up the table",
      "blender --background table.blend",
      "Saved table.blend\n",
    ),
    command(StepKind.VIDEO, "Encoding a test", "ffmpeg -i test.mov test.mp4", "frame= 48 fps=24\n"),
    command(StepKind.RENDER, "Rendering one frame", "render --frame 1", "rendered 1 of 1 frames\n"),
    step(StepKind.CODING_AGENT, { subject: "the web page" }),
    step(StepKind.AWAIT_COMMAND),
    step(StepKind.READ_OUTPUT),
  ]);
  // Saving is awaited before removing, and both before the last act, which shows the two calls
  // they return among its steps.
  const saved = await savePalette(work);
  const removed = await removePalette(work);
  // lastsMs stands after the spread, so the palette calls keep the pace of the other steps
  // whatever duration they bring along.
  await work.act("Everything runs. The last things are small ones.", [
    step(StepKind.MODEL_CHOICE),
    step(StepKind.COPY),
    step(StepKind.IMAGE, { note: "the light on the rim" }),
    step(StepKind.PAGE),
    step(StepKind.SHOW, { subject: "the colours" }),
    { ...saved, lastsMs: quickMs },
    { ...removed, lastsMs: quickMs },
    step(StepKind.REMEMBER),
    step(StepKind.FORGET),
    step(StepKind.SUGGEST_SPACE),
    step(StepKind.CHECK_TASKS),
    step(StepKind.REPORT, { description: "Wrote down what I found" }),
  ]);
  await work.say(
    "That was a step of every kind I know. One of them failed, and I went on without it. Open the line above to see them all.",
  );
}

/** Works for long, with many steps that fold. */
export async function doResearch(work: Work): Promise<void> {
  // Each round pairs a sentence with the steps shown under it. The texts build on one another, so
  // the order matters: "three of these" refers to the three searches before it.
  const rounds = [
    {
      text: "I’ll begin with what you already have, so that I don’t tell you what you know.",
      steps: [step(StepKind.SEARCH), step(StepKind.NOTES), step(StepKind.HISTORY)],
    },
    {
      text: "Your brief asks for one table and morning light. Let me see how others solved that.",
      steps: ["filming ceramics in natural light", "thirty second product film", "steam on camera"].map(
        (subject) => step(StepKind.WEB_SEARCH, { subject }),
      ),
    },
    {
      text: "Three of these are worth reading in full.",
      steps: ["slowlight.example", "tablefilms.example", "steamnotes.example"].map((subject) =>
        step(StepKind.WEB_PAGE, { subject }),
      ),
    },
    {
      text: "They agree on the light and disagree on the pace. I’ll look for numbers.",
      steps: [
        step(StepKind.RESEARCH),
        command(StepKind.SCRIPT, "Timing the cuts", "python cuts.py", "median 3.4 s\n"),
      ],
    },
    {
      text: "One last check against your own pictures.",
      steps: [step(StepKind.IMAGE, { note: "the window light" }), step(StepKind.GUIDE, { subject: "film" })],
    },
  ];
  // Rounds are awaited one at a time. Starting them together would mix up their order and let the
  // conclusion come too early.
  for (const { text, steps } of rounds) await work.act(text, steps);
  // The offered text contains "shot list", which is what table.ts looks for to start
  // writeShotList.
  await work.offer(
    `## What I’d do

**Film between seven and nine in the morning.** The light comes in low, and the glaze shows its depth without a lamp.

### Pace

The films people finish watching cut every **3 to 4 seconds**. Yours has thirty, so plan for eight shots:

1. The empty table
2. A hand puts down the first cup
3. Steam, close
4. The second cup, out of focus
5. Water being poured
6. The rim, very close
7. Both cups from above
8. The name

### What to avoid

- A tripod that’s too high: the cup should look you in the eye.
- Music that starts before the first sound in the room.
- More than one line of text.

Shall I turn this into a shot list you can print?`,
    { text: "Write the shot list" },
  );
}

/** Keeps what follows "remember", or drops it again for "forget". */
export async function remember(work: Work, { text }: Reading): Promise<void> {
  const { cloud, thread } = work;
  // The whole word "forget" anywhere in the text decides; everything else counts as remembering.
  const forgot = /\bforget\b/i.test(text);
  const description =
    text.replace(/^.*?\b(?:remember|forget)\b\s*(?:that\s+)?/is, "").trim() || "You like warm light";
  const name =
    description
      .toLowerCase()
      .match(/[a-z]+/g)
      ?.slice(0, 4)
      .join("-") ?? "note";
  const call: Call = {
    name: forgot ? "forget" : "remember",
    arguments: { name, description },
    step: { kind: forgot ? StepKind.FORGET : StepKind.REMEMBER },
    shown: { case: "memory", value: true },
    lastsMs: quickMs,
    result: { status: forgot ? "forgotten" : "remembered", name, description },
  };
  // The id returned here goes into the stored memory, so the call has to be announced before
  // anything is written and run after that.
  const [callId = ""] = await work.call(forgot ? "I’ll let that go." : "I’ll keep that in mind.", [call]);
  await work.once(() => {
    // Forgetting adds an entry too, marked as forgot, and removes none from this list. The owner
    // is the session's space, or the person when the session has no space.
    cloud.state.memories.push({
      callId,
      name,
      description,
      forgot,
      sessionId: thread.id,
      turnId: thread.view.session.turn?.id ?? "",
      ownerId: thread.view.session.spaceId || thread.personId,
      createdAt: cloud.now(),
      undoneAt: 0,
    });
    noteMemory(cloud, thread, description, !forgot);
    // Called last, once both the list and the memory file have been brought up to date.
    cloud.changed();
    return true;
  });
  await work.run(callId, call);
}

/**
 * Names the call after its kind through the enum's reverse mapping, so WEB_SEARCH becomes
 * "web_search". The type of facts leaves out kind, which keeps the spread from replacing it.
 */
function step(kind: StepKind, facts: Omit<NonNullable<Call["step"]>, "kind"> = {}): Call {
  return { name: StepKind[kind].toLowerCase(), step: { kind, ...facts }, lastsMs: quickMs };
}

/**
 * The input appears twice, as a fact of the step and as the command argument, and both come from
 * one parameter so that they agree. The output is a single piece.
 */
function command(kind: StepKind, description: string, input: string, output: string): Call {
  return {
    ...step(kind, { description, input }),
    arguments: { command: input },
    output: { pieces: [output], everyMs: quickMs },
  };
}
