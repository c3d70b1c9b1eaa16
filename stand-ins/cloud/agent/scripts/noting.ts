import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Noted } from "../noted.ts";
import type { Reading } from "../threads.ts";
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
  const lists = files.map((path) => {
    const own = notes.filter((note) => note.path === path);
    return `**${nameOf(path)}**\n\n${own.map(lineOf).join("\n")}`;
  });
  await work.say(
    `This is what I’ll change:\n\n${lists.join("\n\n")}\n\nEverything you didn’t note stays as it is. Shall I begin?`,
  );
}

function lineOf({ place, text, image }: Noted, index: number): string {
  const name = image && `**${nameOf(image)}**`;
  const wish = [text && text.replace(/\s+/g, " "), name && `with ${name} to work from`].filter(Boolean);
  return `${index + 1}. ${place}: ${wish.join(", ")}`;
}

function nameOf(path: string): string {
  return path.slice(path.lastIndexOf("/") + 1);
}
