import { readFileSync } from "node:fs";
import { WorkFileKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { assetFiles } from "~/scripts/assets.ts";
import { makeFiles, type PlannedFile } from "../making.ts";
import { creditsFor, nanousdPerCredit } from "../spending.ts";
import { awaitTasks, finish, madeIn, startTasks } from "../tasks.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { answer } from "./talk.ts";

interface Piece {
  readonly title: string;
  readonly file: string;
  /** It is made of a photo that the person sends along. */
  readonly needsPhoto?: boolean;
}

/** What the app's sample requests ask for, by words that stand in them. */
const pieces: Readonly<Record<string, Piece>> = {
  "product shot": { title: "Six robots", file: "idea-image.webp" },
  "character sheet": { title: "Character sheet", file: "idea-character.webp" },
  "five-second clip": { title: "Out of the box", file: "idea-video.mp4" },
  "3D scene": { title: "The train, from all around", file: "idea-previz.mp4" },
  photoreal: { title: "The train at dusk", file: "idea-film.mp4" },
  turntable: { title: "Crate on a turntable", file: "idea-render.mp4" },
  "remove the background": { title: "Robot, cut out", file: "coral-cutout.webp", needsPhoto: true },
  "charcoal grey": { title: "Robot in charcoal", file: "idea-edit.webp", needsPhoto: true },
};

export const ideaWords = new RegExp(`\\b(${Object.keys(pieces).join("|")})\\b`, "i");

export async function makeIdea(work: Work, reading: Reading): Promise<void> {
  const { title, needsPhoto = false } = pieceIn(reading.text);
  if (needsPhoto && reading.attachments.length > 0) {
    await answer(work, reading);
    return;
  }
  const begin = needsPhoto
    ? "No photo came along, so I’ll show you on one of mine."
    : "I’ll start a task for it, so that you can watch.";
  const taskIds = await startTasks(work, begin, [{ title, brief: reading.text, job: "idea" }]);
  await awaitTasks(work, taskIds);
  await work.say(
    madeIn(work, taskIds[0]!).length > 0
      ? "There it is. Press it to look closer, and leave a note where something should change."
      : "Then I’ll leave it. Tell me when I should make it.",
  );
}

export async function drawIdea(work: Work, { text }: Reading): Promise<void> {
  const { title, file } = pieceIn(text);
  const outputs = await makeFiles(work, "I know what it should look like.", {
    title,
    detail: file.endsWith(".mp4") ? "Make 1 video" : "Make 1 picture",
    doing: "making",
    files: [plannedPiece(title, file)],
  });
  await finish(work, "", {
    outputs,
    summary:
      outputs.length > 0 ? "A first draft, to be looked at." : "It wasn’t allowed, so nothing was made.",
  });
}

function pieceIn(text: string): Piece {
  const found = Object.entries(pieces).find(([words]) => text.toLowerCase().includes(words.toLowerCase()));
  if (!found) throw new Error("The message asks for none of the samples.");
  return found[1];
}

function plannedPiece(title: string, file: string): PlannedFile {
  const isVideo = file.endsWith(".mp4");
  return {
    path: `/Ideas/${title}${file.slice(file.lastIndexOf("."))}`,
    title,
    kind: isVideo ? WorkFileKind.VIDEO : WorkFileKind.IMAGE,
    step: isVideo ? "Render the shot" : "Draw the picture",
    modelName: isVideo ? "Motion 3" : "Atelier 2",
    nanousd: (isVideo ? creditsFor.shot : creditsFor.picture) * nanousdPerCredit,
    make: async () => ({ bytes: readFileSync(assetFiles().get(file)!), resolution: "360 × 360" }),
  };
}
