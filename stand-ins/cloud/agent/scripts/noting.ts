import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { writeText } from "../making.ts";
import type { Noted } from "../noted.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { link } from "./links.ts";

const lookMs = 900;

/** Looks at every place that the person noted, and says what it read there. */
export async function goThroughNotes(work: Work, { notes }: Reading): Promise<void> {
  const files = [...new Set(notes.map(({ path }) => path))];
  await work.act(
    notes.length === 1 ? "I’ll look at the place you noted." : "I’ll look at each place you noted.",
    files.map((path) => ({
      name: "look",
      step: { kind: StepKind.IMAGE, note: `your notes on ${nameOf(path)}` },
      lastsMs: lookMs,
    })),
  );
  await work.offer(
    `This is what you’d like to change:\n\n${noteLines(notes)}\n\nShall I write it up as a list for the next version?`,
    { text: "Write up my notes", notes },
  );
}

/** Turns what the person noted into a list that others can work through. */
export async function writeUpNotes(work: Work, { notes }: Reading): Promise<void> {
  const first = notes[0]?.path;
  if (first === undefined) {
    await work.say("Leave notes on a file and send it to me, and I’ll write them up.");
    return;
  }
  const path = `/Notes/${nameOf(first).replace(/\.\w+$/, "")}, next version.md`;
  const text = `# For the next version\n\n${noteLines(notes, "- [ ]")}\n`;
  await writeText(work, "One thing to do per line.", { path, title: "For the next version", text });
  await work.say(`The list is saved as ${link(path)}. Tick off what’s done.`);
}

/** The notes, file by file; numbered unless each line begins with a mark of its own. */
function noteLines(notes: readonly Noted[], mark?: string): string {
  return [...new Set(notes.map(({ path }) => path))]
    .map((path) => {
      const own = notes.filter((note) => note.path === path);
      return `**${nameOf(path)}**\n\n${own.map((note, index) => `${mark ?? `${index + 1}.`} ${lineOf(note)}`).join("\n")}`;
    })
    .join("\n\n");
}

function lineOf({ place, text, image }: Noted): string {
  const name = image && `**${nameOf(image)}**`;
  const wish = [text && text.replace(/\s+/g, " "), name && `with ${name} to work from`].filter(Boolean);
  return `${place}: ${wish.join(", ")}`;
}

function nameOf(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}
