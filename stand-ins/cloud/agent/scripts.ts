/*
 * Chooses what the agent does by looking for words in a message, and holds the scripts themselves.
 * A script gets the work and speaks or acts through it, one awaited step after another.
 */
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Reading } from "./threads.ts";
import type { Work } from "./work.ts";

export type Script = (work: Work, message: string) => Promise<void>;

/** What the agent does for a message. */
export function scriptFor(reading: Reading): Script {
  // Order decides when several match: "code in steps" runs writeCode. Whole words count, so
  // "decode" doesn't match.
  const found = scripts.find(({ words }) => words.test(reading.text));
  return found?.script ?? greet;
}

/** The first whose words stand in the message is taken. */
const scripts: readonly { readonly words: RegExp; readonly script: Script }[] = [
  { words: /\b(code|markdown)\b/i, script: writeCode },
  { words: /\b(steps|look around)\b/i, script: lookAround },
];

/**
 * The answer when nothing matches. Its suggestions contain "code" and "steps", so sending one back
 * leads to another script; keep them in line with the patterns.
 */
async function greet(work: Work): Promise<void> {
  await work.say(
    "Hello! I’m here to help you make things: pictures, films, pages and plans.\n\nTell me what you have in mind, or try one of these:\n\n- “Show me some **code**”\n- “Look around in my files, in **steps**”\n",
  );
}

async function writeCode(work: Work): Promise<void> {
  await work.say(
    "Here is a small page you can open in any browser:\n\n```html\n<main>\n  <h1>Kiln & Co</h1>\n  <p>Cups for slow mornings.</p>\n</main>\n```\n\nChange the words between `<h1>` and `</h1>` to make it yours.",
  );
}

async function lookAround(work: Work): Promise<void> {
  await work.act("I’ll look at what you have first.", [
    { name: "search_files", step: { kind: StepKind.SEARCH } },
    { name: "read_notes", step: { kind: StepKind.NOTES } },
  ]);
  await work.say("You have a brief and some studio notes. Where shall we start?");
}
