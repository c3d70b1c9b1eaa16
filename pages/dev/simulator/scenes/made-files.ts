/*
 * Describes the files that simulated tasks make and turns a choice of them into the result a task
 * ends with. All entries share one repository and revision, and resultWith keeps only the path and
 * title of each.
 */
import type { JsonObject } from "@bufbuild/protobuf";
import type { PresentedFileSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import type { Init } from "../scene.ts";
import { simulatedRepositories } from "../simulated-files.ts";

/**
 * Path and title are optional in the message's init type; they are required here because
 * resultWith copies them into JSON.
 */
export type MadeFile = Init<typeof PresentedFileSchema> & { readonly path: string; readonly title: string };

const folder = "/Kiln & Co";

/** Files that tasks make. All of them are among the sample files, so that they can be looked at. */
export const made = {
  table: file("Stills/Morning table.webp", "The set table", { width: 1500, height: 1000 }),
  cups: file("Stills/Two cups.webp", "Two cups", { width: 1500, height: 844 }),
  glaze: file("Stills/Glaze, close.webp", "The glaze, close", { width: 1500, height: 844 }),
  sage: file("Stills/Sage cup.webp", "Sage cup", { width: 1500, height: 1000 }),
  film: file("Film/First look.mp4", "First look", { width: 1280, height: 720, durationSeconds: 8 }),
  theme: file("Film/Morning theme.m4a", "Morning theme", { durationSeconds: 24 }),
  model: file("Sage cup.glb", "Sage cup"),
  treatment: file("Treatment.pdf", "Treatment"),
  shots: file("Shot list.xlsx", "Shot list"),
  brief: file("Brief.md", "Brief"),
  launch: { ...file("", "Launch film"), path: "/motion/launch/index.html" },
  shopLoop: { ...file("", "Loop for the shop"), path: "/motion/shop-loop/index.html" },
} as const;

/**
 * Puts the path below the shared folder: "Brief.md" becomes "/Kiln & Co/Brief.md". The two motion
 * entries pass an empty path and replace the whole of it afterwards, so they lie outside that
 * folder.
 */
function file(path: string, title: string, more: Init<typeof PresentedFileSchema> = {}): MadeFile {
  return {
    path: `${folder}/${path}`,
    title,
    repositoryId: simulatedRepositories.personal,
    revisionId: "head",
    published: true,
    ...more,
  };
}

/** What a task that made the files ends with. */
export function resultWith(summary: string, files: readonly MadeFile[], more: JsonObject = {}): JsonObject {
  // Spread last, so a summary or outputs in more would replace the ones built here.
  return { summary, outputs: files.map(({ path, title }) => ({ path, title })), ...more };
}
