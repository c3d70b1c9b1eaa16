import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Noted } from "../noted.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";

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

/** The notes, file by file; numbered unless each line begins with a mark of its own. */
export function noteLines(notes: readonly Noted[], mark?: string): string {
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

export function nameOf(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}
