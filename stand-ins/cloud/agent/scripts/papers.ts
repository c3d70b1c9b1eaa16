/*
 * Writes the papers of the film into one folder as Markdown files and talks about each in the
 * chat. The script, the schedule and the shot list are each put together as a Paper and go through
 * write, which announces, saves and links the file, then either offers a next step or closes. The
 * first lines go straight to writeText, because their text is also repeated in the chat. The
 * closing remarks quote facts from the fixed texts further down, so the two have to change
 * together.
 */
import { writeText } from "../making.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";

interface Paper {
  readonly title: string;
  readonly path: string;
  /** Said before it is written. */
  readonly begin: string;
  readonly text: string;
  /** Said of its name once it is there. */
  readonly end: (name: string) => string;
  /** What comes after it, as a question and as the words that a "yes" stands for. */
  readonly next?: { readonly question: string; readonly text: string };
}

const folder = "/Kiln & Co";
const dayMs = 86_400_000;

/** A script for thirty seconds, under the name that the brief gave the film. */
export async function writeScript(work: Work, { text }: Reading): Promise<void> {
  // Takes the first title in curly quotes, so “Slow steam” gives Slow steam. With straight quotes
  // or an empty pair exec returns null, and the empty list in its place lets the default title
  // stand.
  const [, title = "Morning at the kiln"] = /“([^”]+)”/.exec(text) ?? [];
  await write(work, {
    title: "Script",
    path: `${folder}/Script.md`,
    begin: "Thirty seconds, so every line has to earn its place.",
    text: `# ${title}\n${scenes}`,
    end: (name) =>
      `${name} is a first draft: one table, one morning, and no voice before the last four seconds.`,
    next: { question: "Shall I draw a storyboard from it?", text: "Draw the storyboard" },
  });
}

/** The weeks up to the delivery, counted from today. */
export async function writeSchedule(work: Work): Promise<void> {
  const now = await work.once(() => work.cloud.now());
  // The numbers count from the Monday of the current week: 7 is the next Monday, 15 a Tuesday, 30
  // a Wednesday. On a Thursday getUTCDay gives 4, (4 + 6) % 7 is 3, and that Monday lies three
  // days back; a Sunday goes back six. A number that leaves 5 or 6 when divided by 7 would fall on
  // a weekend.
  const steps = [
    [7, "Storyboard and shot list are settled"],
    [14, "Shoot, first morning"],
    [15, "Shoot, second morning"],
    [21, "First cut"],
    [28, "Final sound"],
    [30, "Delivery"],
  ] as const;
  // Weeks begin on a Monday, so that nobody works at a weekend.
  const mondayMs = now - ((new Date(now).getUTCDay() + 6) % 7) * dayMs;
  // The Monday is found with getUTCDay, so the names are held to UTC as well; a local zone could
  // show the day before.
  const days = new Intl.DateTimeFormat("en", {
    weekday: "long",
    day: "numeric",
    month: "long",
    timeZone: "UTC",
  });
  const rows = steps.map(([day, step]) => `| ${days.format(mondayMs + day * dayMs)} | ${step} |`);
  await write(work, {
    title: "Schedule",
    path: `${folder}/Schedule.md`,
    begin: "I’ll count back from the delivery.",
    text: `# Schedule\n\n| Day | What |\n|---|---|\n${rows.join("\n")}\n`,
    end: (name) => `${name} has two mornings for the shoot, from ${days.format(mondayMs + 14 * dayMs)} on.`,
    next: { question: "Shall I write the shot list for them?", text: "Write the shot list" },
  });
}

export async function writeShotList(work: Work): Promise<void> {
  await write(work, {
    title: "Shot list",
    path: `${folder}/Shot list, eight shots.md`,
    begin: "One line per shot, with the light and the time.",
    text: shotList,
    end: (name) => `Your shot list is ready to print: ${name}.`,
  });
}

export async function draftFirstLines(work: Work): Promise<void> {
  const path = `${folder}/First lines.md`;
  await writeText(work, "Three, each with a temper of its own.", {
    path,
    title: "First lines",
    text: firstLines,
  });
  // The list ends with a line break of its own, so this second one leaves an empty line and keeps
  // the remark out of the third item.
  await work.say(`${firstLines}\nThey’re saved as ${link(path)}, too.`);
}

/**
 * Saves first, so that the link in the closing words leads to a file that has been written. With
 * next, the question follows after an empty line and its text goes along as the answer on offer.
 */
async function write(work: Work, { title, path, begin, text, end, next }: Paper): Promise<void> {
  await writeText(work, begin, { path, title, text });
  const words = end(link(path));
  await (next ? work.offer(`${words}\n\n${next.question}`, { text: next.text }) : work.say(words));
}

/**
 * Begins with a line break, which leaves an empty line under the heading that writeScript puts in
 * front. The rows join up from 0 to 30, and the voice comes only in the last, as the closing
 * remark says.
 */
const scenes = `
*For Kiln & Co. Thirty seconds.*

| Seconds | What we see | What we hear |
|---|---|---|
| 0–4 | The empty table in the first sun | Birds, and a door |
| 4–8 | A hand puts down the sage cup | Clay on wood |
| 8–13 | Steam, close; the cream cup behind it | Water being poured |
| 13–20 | Two hands, two cups, no faces | The room |
| 20–26 | The whole table from above | The first notes |
| 26–30 | The name | “Cups for slow mornings.” |
`;

/**
 * Six shots of 4 seconds and two of 3 make the 30 of the film. The file name also says eight
 * shots, so a new row changes both.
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
