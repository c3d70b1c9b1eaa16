/*
 * Makes files for the person and shows them in the chat. Functions that plan a file describe its
 * price and how to make it, but do no work yet; makeFiles adds up the prices, asks for consent,
 * and then makes, shows and charges for the files one after another. What is shown goes through
 * show, which keeps the list of the thread and that of the turn in step. Texts and library notes
 * skip the asking.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  ApprovalCardKind,
  type PresentedFile,
  PresentedFileSchema,
  StepKind,
  TurnProgressSchema,
  WorkFileKind,
  type WorkSchema,
  WorkState,
  WorkStepKind,
  WorkStepState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { putFile } from "../files/put-file.ts";
import { commit, openRepository } from "../files/repositories.ts";
import { nodeAtPath, treeAt } from "../files/tree.ts";
import { askConsent, isAllowedBefore } from "./consent.ts";
import { stayWhileHeld } from "./held.ts";
import { drawScene, type Picture, type Scene } from "./pictures.ts";
import { authorOf, readFile, saveFile } from "./place.ts";
import { creditsFor, drawing, nanousdPerCredit, pay } from "./spending.ts";
import type { Work } from "./work.ts";

type WorkRecord = Omit<MessageInitShape<typeof WorkSchema>, "$typeName">;
type Facts = Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName"> & {
  readonly path: string;
  readonly title: string;
};

/** Saves a file in the place of the chat and shows it to the person. */
export function present(work: Work, bytes: Buffer, facts: Facts): void {
  // What saveFile returns is spread after the facts and so wins over fields of the same name.
  show(work, {
    ...facts,
    ...saveFile(work, facts.path, bytes, `Make ${facts.title}`),
    published: true,
    savedAt: timestampFromMs(work.cloud.now()),
  });
}

/** Shows small copies of a video, as if the video itself were still on its way. */
export function presentUpload(
  work: Work,
  small: { readonly video: Buffer; readonly poster: Buffer },
  facts: Facts,
): void {
  // The copies are hidden files beside the real one: "clips/a.mp4" gives "clips/.a.mp4" and
  // "clips/.a.mp4.webp".
  const videoPath = facts.path.replace(/([^/]+)$/, ".$1");
  const posterPath = `${videoPath}.webp`;
  const preview = {
    videoPath,
    videoRevisionId: saveFile(work, videoPath, small.video).revisionId,
    posterPath,
    posterRevisionId: saveFile(work, posterPath, small.poster).revisionId,
  };
  // Keeps the path of the real video, by which a later present finds this entry and takes its
  // place.
  show(work, { ...facts, uploading: true, preview });
}

function show({ cloud: { threads }, thread }: Work, facts: Facts): void {
  const { turn } = thread.view.session;
  const file = create(PresentedFileSchema, { ...facts, turnId: turn?.id });
  // Both parts matter: a finished file at the same path is an older version and stays in the list.
  const isUpload = (one: PresentedFile) => one.path === file.path && one.uploading;
  /** What was on its way arrives in its place. */
  const withFile = (shown: readonly PresentedFile[]) =>
    shown.some(isUpload) ? shown.map((one) => (isUpload(one) ? file : one)) : [...shown, file];
  // Earlier entries at this path are marked as replaced. An upload gets the mark too, but withFile
  // then swaps it for the new file.
  const known = thread.view.presented.map((one) =>
    one.path === file.path ? { ...one, replaced: true } : one,
  );
  threads.update(thread, { presented: withFile(known) });
  // A file without a revision, such as an upload, leaves the turn's filesRevisionId as it was.
  threads.updateTurn(thread, {
    presented: withFile(turn?.presented ?? []),
    ...(file.revisionId && { filesRevisionId: file.revisionId }),
  });
}

/** A file that is made for a price. */
export interface PlannedFile {
  readonly path: string;
  readonly title: string;
  readonly kind: WorkFileKind;
  /** What makes it, and others like it. */
  readonly step: string;
  readonly modelName: string;
  /**
   * Must be a whole number, since BigInt throws on a fraction.
   */
  readonly nanousd: number;
  /**
   * Called after consent is given. The facts it returns win over those that makeFiles fills in.
   */
  readonly make: () => Promise<Partial<Facts> & { readonly bytes: Buffer }>;
}

interface PricedRun {
  readonly title: string;
  /** What the person allows, in a few words. */
  readonly detail: string;
  /** What is being done to one of the files. */
  readonly doing: string;
  readonly files: readonly PlannedFile[];
}

/** Makes files for a price that the person allows first. Gives what it made. */
export async function makeFiles(
  work: Work,
  text: string,
  { title, detail, doing, files }: PricedRun,
): Promise<readonly { readonly path: string; readonly title: string }[]> {
  const { cloud, thread, pause, once } = work;
  const costOf = (some: readonly PlannedFile[]) => some.reduce((sum, { nanousd }) => sum + nanousd, 0);
  // One entry per step, in the order in which the steps first appear. The Map keeps the last file
  // of a step, so the step shows that file's model name.
  const steps = [...new Map(files.map((file) => [file.step, file])).values()];
  const plan: WorkRecord = {
    title,
    state: WorkState.ASKING,
    fileCount: files.length,
    stepCount: steps.length,
    price: { nanousd: BigInt(costOf(files)) },
    steps: steps.map(({ step, modelName }) => ({
      id: step,
      name: step,
      kind: WorkStepKind.APP,
      state: WorkStepState.PLANNED,
      modelName,
      nanousd: BigInt(costOf(files.filter((file) => file.step === step))),
    })),
    files: files.map((file) => ({
      path: file.path,
      title: file.title,
      id: file.title,
      stepId: file.step,
      kind: file.kind,
      state: WorkStepState.PLANNED,
      nanousd: BigInt(file.nanousd),
      modelName: file.modelName,
    })),
  };
  const card = { kind: ApprovalCardKind.WORK, title, detail, work: plan };
  // Looks ahead at the person's setting, so that work which needs no asking isn't first shown as
  // waiting for consent.
  const firstState = isAllowedBefore(cloud, thread, card) ? WorkState.RUNNING : WorkState.ASKING;
  const call = {
    name: "make_files",
    arguments: { files: files.map(({ path }) => path) },
    shown: { case: "work" as const, value: { ...plan, state: firstState } },
    lastsMs: 0,
  };
  const { callId, state } = await askConsent(work, text, { call, card });
  // Each entry repeats the whole plan with the change on top, under the id of the call, so an
  // entry can be read without the ones before it.
  const tell = (change: WorkRecord) =>
    cloud.threads.append(thread, { case: "work", value: { ...plan, id: callId, ...change } });
  if (state !== "approved") {
    // Nothing has been made or paid at this point. Boolean turns whatever the append returns into
    // a plain value for once.
    await once(() => Boolean(tell({ state: WorkState.STOPPED })));
    return [];
  }
  // Files are made in order, each in a step of its own, so a file is shown and paid before the
  // next is begun.
  for (const [index, { path, title: name, modelName, nanousd, make }] of files.entries())
    await once(async () => {
      if (index === 0) tell({ state: WorkState.RUNNING });
      // Serves both as the progress that the person sees and as the place where the agent can be
      // held. For "Drawing" and the second of three files it is "Drawing 2 of 3".
      const phase = `${doing} ${index + 1} of ${files.length}`;
      cloud.threads.updateTurn(thread, { progress: create(TurnProgressSchema, { phase }) });
      await stayWhileHeld(cloud, phase, work.signal);
      await pause(2_500);
      // If this throws, the file is neither shown nor charged, while those before it stay.
      const { bytes, ...facts } = await make();
      const costNanousd = BigInt(nanousd);
      present(work, bytes, {
        path,
        title: name,
        workId: callId,
        modelName,
        relation: "new",
        costNanousd,
        ...facts,
      });
      // Prices are kept in nanousd but paid in credits, hence the division.
      pay(cloud, thread, drawing, nanousd / nanousdPerCredit);
      // With three files of 100 nanousd, the second gives a madeCount of 2, 200 spent and still
      // RUNNING; the third gives 3, 300 and DONE.
      tell({
        state: index < files.length - 1 ? WorkState.RUNNING : WorkState.DONE,
        madeCount: index + 1,
        spent: { nanousd: BigInt(costOf(files.slice(0, index + 1))) },
      });
      return true;
    });
  // Clears the phase of the last file, which would otherwise stay on the turn while it goes on.
  await once(() => {
    cloud.threads.updateTurn(thread, { progress: undefined });
    return true;
  });
  await work.run(callId, { ...call, result: { made: files.length } });
  return files.map(({ path, title: name }) => ({ path, title: name }));
}

/** A picture to be changed; saved over itself when both paths are the same. */
export function plannedEdit(
  work: Work,
  from: string,
  to: string,
  edit: (picture: Buffer) => Promise<Picture>,
): PlannedFile {
  // The title is the bare name: "art/cat.png" gives "cat". Other endings than .png stay in it.
  return {
    path: to,
    title: to.replace(/^.*\/|\.png$/g, ""),
    kind: WorkFileKind.IMAGE,
    step: "Edit a picture",
    modelName: "Atelier 2 edit",
    nanousd: creditsFor.edit * nanousdPerCredit,
    make: async () => {
      // Read when the file's turn comes, not when it is planned, so an edit can build on a picture
      // made earlier in the same run.
      const picture = readFile(work, from);
      if (!picture) throw new Error(`There is no ${from}.`);
      const { png, width, height } = await edit(picture);
      const facts = { width, height, resolution: `${width} × ${height}` };
      return { bytes: png, relation: "edit", edited: from, ...facts };
    },
  };
}

/** Writes a text among the files and shows it. */
export async function writeText(
  work: Work,
  words: string,
  { path, title, text }: { readonly path: string; readonly title: string; readonly text: string },
): Promise<void> {
  await work.act(words, [{ name: "write_file", step: { kind: StepKind.NOTES } }]);
  // Saved between the two acts, so the file is there by the time the agent shows it.
  await work.once(() => {
    present(work, Buffer.from(text), { path, title });
    return true;
  });
  await work.act("", [
    { name: "show_result", step: { kind: StepKind.SHOW, subject: title, path }, lastsMs: 200 },
  ]);
}

/** A picture to be drawn. */
export function plannedPicture(title: string, folder: string, draw: () => Promise<Picture>): PlannedFile {
  // The title is also the file name: "Harbor" in "art" becomes "art/Harbor.png". Two plans with
  // the same title and folder share a path, and the later picture replaces the earlier.
  return {
    path: `${folder}/${title}.png`,
    title,
    kind: WorkFileKind.IMAGE,
    step: "Draw the pictures",
    modelName: "Atelier 2",
    nanousd: creditsFor.picture * nanousdPerCredit,
    make: async () => {
      const { png, width, height } = await draw();
      return { bytes: png, width, height, resolution: `${width} × ${height}` };
    },
  };
}

/** One of the scenes that it knows. */
export function plannedScene(scene: Scene, folder: string): PlannedFile {
  // The scene's own name becomes the title; drawing waits until make is called.
  return plannedPicture(scene, folder, () => drawScene(scene));
}

/** Puts a note where everybody in the organization can open it; gives its path. */
export function saveToLibrary({ cloud, thread }: Work, name: string, text: string): string {
  const library = openRepository(cloud, thread.workspaceId, "library");
  putFile(cloud, library, name, Buffer.from(text), { personId: authorOf(cloud, thread) });
  // The file is stored under the bare name; the slash is added just for the path that is returned.
  return `/${name}`;
}

/** Tells whether there was something to remove. */
export function removeFromLibrary({ cloud, thread }: Work, name: string): boolean {
  const library = openRepository(cloud, thread.workspaceId, "library");
  const node = nodeAtPath(treeAt(library), library.rootId, name);
  // A null under the node's id takes it out of the tree. Without a node there is no commit, and
  // the result is false.
  if (node) commit(cloud, library, authorOf(cloud, thread), `Delete ${name}`, { [node.id]: null });
  return node !== undefined;
}
