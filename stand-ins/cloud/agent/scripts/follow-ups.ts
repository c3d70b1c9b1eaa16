/*
 * Scripts that write a Markdown file and then tell the person where it is. Two save fixed texts
 * kept at the end; the third builds its text from the notes that came with the message.
 */
import { writeText } from "../making.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";
import { nameOf, noteLines } from "./noting.ts";

export async function writeShotList(work: Work): Promise<void> {
  const path = "/Kiln & Co/Shot list, eight shots.md";
  await writeText(work, "One line per shot, with the light and the time.", {
    path,
    title: "Shot list",
    text: shotList,
  });
  await work.say(`Your shot list is ready to print: ${link(path)}.`);
}

export async function draftFirstLines(work: Work): Promise<void> {
  const path = "/Kiln & Co/First lines.md";
  await writeText(work, "Three, each with a temper of its own.", {
    path,
    title: "First lines",
    text: firstLines,
  });
  // The saved text is also shown in the chat. It ends with a newline, so the one added here makes
  // an empty line before the next sentence.
  await work.say(`${firstLines}\nThey’re saved as ${link(path)}, too.`);
}

/** Turns what the person noted into a list that others can work through. */
export async function writeUpNotes(work: Work, { notes }: Reading): Promise<void> {
  // Without notes there is nothing to write up, so the person is told how to leave some and no
  // file is made.
  const first = notes[0]?.path;
  if (first === undefined) {
    await work.say("Leave notes on a file and send it to me, and I’ll write them up.");
    return;
  }
  // Named after the file of the first note, even when others belong to different files. Only the
  // last ending is cut: "Plan.md" becomes "Plan, next version.md".
  const path = `/Notes/${nameOf(first).replace(/\.\w+$/, "")}, next version.md`;
  const text = `# For the next version\n\n${noteLines(notes, "- [ ]")}\n`;
  await writeText(work, "One thing to do per line.", { path, title: "For the next version", text });
  await work.say(`The list is saved as ${link(path)}. Tick off what’s done.`);
}

/**
 * The file's name promises eight shots, so keep the rows in step with it. Their times add up to 30
 * seconds.
 */
const shotList = `# Shot list

| Shot | What we see | Light | Seconds |
|---|---|---|---|
| 1 | The empty table | First sun | 4 |
| 2 | A hand puts down the first cup | First sun | 4 |
| 3 | Steam, close | Window behind it | 3 |
| 4 | The second cup, out of focus | Soft | 3 |
| 5 | Water being poured | From the left | 4 |
| 6 | The rim, very close | From the left | 4 |
| 7 | Both cups from above | Soft | 4 |
| 8 | The name | Even | 4 |
`;

const firstLines = `1. **Cups for slow mornings.**
2. **Made by hand. Held by yours.**
3. **No two alike, like mornings.**
`;
