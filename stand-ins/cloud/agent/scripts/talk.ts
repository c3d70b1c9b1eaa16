import type { Reading } from "../thread.ts";
import { TurnFailure, type Work } from "../work.ts";

const ideas = [
  { label: "Write a script for the film", detail: "The first step to a storyboard" },
  { label: "Make three posters", detail: "Drawn for you and saved in your files" },
  { label: "Ask me something first", detail: "So that I know what you’re after" },
  { label: "Build a small web page", detail: "With code you can copy" },
];

export async function greet(work: Work): Promise<void> {
  await suggest(
    work,
    `Hello, good to meet you. I make things with you: pictures, films, sounds, pages, and the thinking before them.

Tell me about something you’re working on, in your own words. Or pick one of these to see how I work.`,
  );
}

const abilities = `- **Before a shoot**: a brief, a script, a storyboard, a shot list, a schedule, and what it all costs.
- **To show around**: three posters, a teaser, the opening of the film, a melody, a vase in 3D.
- **Whenever you like**: research, a price list, a web page, a fresh look, or a question back to you.

You can also write while I work: I read your message at the next step, or when I’m done if you queue it.`;

export async function introduce(work: Work): Promise<void> {
  await suggest(work, `I make things with you, from the first idea to the finished film:\n\n${abilities}`);
}

/** For everything that no other line of the table knows. */
export async function answer(work: Work, { attachments }: Reading): Promise<void> {
  const files = attachments.map(nameOf);
  const { openFile } = work.thread;
  const seen =
    files.length > 0
      ? `I have ${new Intl.ListFormat("en").format(files)}. Leave notes there where something should change, and I’ll go through them. `
      : openFile
        ? `I see you have ${nameOf(openFile)} open. `
        : "";
  await suggest(
    work,
    `${seen}I can’t answer that here: on this machine I follow a script instead of thinking for myself. This is what I know how to make:\n\n${abilities}`,
  );
}

/** For a "yes" to nothing in particular. */
export async function askWhat(work: Work): Promise<void> {
  await suggest(work, "Gladly. What shall I begin with?");
}

export async function leaveIt(work: Work): Promise<void> {
  await work.say("Then I’ll leave it. Tell me when you’d like something else.");
}

export async function offerIdeas(work: Work): Promise<void> {
  await suggest(work, "Here are four directions. Pick one and I’ll run with it.");
}

export async function thank(work: Work): Promise<void> {
  await work.say("You’re welcome. I’ll be here when the next idea comes.");
}

export async function writePage(work: Work): Promise<void> {
  await work.say(`Here’s a small page for the spring film. It needs nothing but a browser.

\`\`\`html
<!doctype html>
<title>Kiln & Co</title>
<style>
  body { margin: 0; display: grid; place-items: center; min-height: 100vh; background: #f6efe4; }
  h1 { font: 600 clamp(2rem, 8vw, 5rem) / 1.1 Georgia, serif; color: #6f362b; }
</style>
<main>
  <h1>Cups for slow mornings</h1>
  <p>Thrown by hand, fired twice, made to be used.</p>
</main>
\`\`\`

Three things you may want to change:

| What | Where | Why |
| --- | --- | --- |
| The line | \`<h1>\` | It carries the page, so keep it under six words |
| The colour | \`background\` | It matches the glaze in your pictures |
| The serif | \`font\` | It reads warm and a little old |

1. Copy the code into a file named \`index.html\`.
2. Open it.
3. Tell me what feels off, and I’ll *adjust* it with you.

> A page like this is done when you can’t take anything away.`);
}

export async function losePiece(work: Work): Promise<void> {
  await work.say(
    "While I write this, one piece gets lost on its way to you. The live text has a gap for a moment. As soon as the message is finished you see it whole, and nothing else moves.",
    { losesPiece: true },
  );
}

export async function beginAgain(work: Work): Promise<void> {
  await work.say(
    "Sometimes my first attempt breaks off. Then I start the sentence again, and the words you saw make room for the new ones. This is the second attempt, and it stays.",
    { startsAgain: true },
  );
}

export async function loseConnection(work: Work): Promise<void> {
  await work.say(
    "I’m going to drop your connection in the middle of this answer. You don’t have to do anything: the app finds its way back on its own, picks up where it was, and shows you each word once. If you can read this sentence, it worked.",
    { interrupts: true },
  );
}

export async function offerPlan(work: Work): Promise<void> {
  await work.act("For work like this you’d want more room each month. The Max plan would cover it.", [
    {
      name: "offer_plan",
      shown: { case: "planOffer", value: { plan: "max-130", name: "Max" } },
      lastsMs: 200,
      result: { status: "offered" },
    },
  ]);
}

export async function runOutOfCredits(work: Work): Promise<void> {
  await work.say("I’ll start with the pictures, since everything else hangs on them.");
  await work.pause(800);
  throw new TurnFailure("insufficient_funds");
}

export async function fail(work: Work, { text }: Reading): Promise<void> {
  await work.say("Let me see.");
  throw new TurnFailure(/\bfail with (\w+)/i.exec(text)?.[1]?.toLowerCase() ?? "model_failed");
}

function nameOf(path: string): string {
  return `**${path.replace(/\/$/, "").split("/").at(-1)}**`;
}

/** Writes a message and offers replies under it. */
async function suggest(work: Work, text: string): Promise<void> {
  await work.act(text, [
    {
      name: "suggest_replies",
      shown: { case: "replies", value: { replies: ideas } },
      lastsMs: 100,
      result: { status: "offered" },
    },
  ]);
}
