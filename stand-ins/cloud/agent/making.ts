import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import {
  ApprovalCardKind,
  PresentedFileSchema,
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
import { askConsent } from "./asks.ts";
import { drawScene, type Scene } from "./pictures.ts";
import { authorOf, placeOf } from "./place.ts";
import { drawing, pay } from "./spending.ts";
import type { Work } from "./work.ts";

type WorkRecord = Omit<MessageInitShape<typeof WorkSchema>, "$typeName">;
type Facts = Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName"> & {
  readonly path: string;
  readonly title: string;
};

const pictureNanousd = 40_000_000;
const nanousdPerCredit = 1_000_000;
const modelName = "Atelier 2";

/** Saves a file in the place of the chat and shows it to the person. */
export function present({ cloud, thread }: Work, bytes: Buffer, facts: Facts): void {
  const { threads } = cloud;
  const repository = placeOf(cloud, thread);
  const path = facts.path.replace(/^\//, "");
  const { contentId } = putFile(cloud, repository, path, bytes, {
    personId: authorOf(cloud, thread),
    message: `Make ${facts.title}`,
  });
  const { turn } = thread.view.session;
  const file = create(PresentedFileSchema, {
    ...facts,
    turnId: turn?.id,
    repositoryId: repository.id,
    revisionId: repository.revisions.at(-1)?.id,
    contentId,
    published: true,
    savedAt: timestampFromMs(cloud.now()),
  });
  const known = thread.view.presented.map((one) =>
    one.path === file.path ? { ...one, replaced: true } : one,
  );
  threads.update(thread, { presented: [...known, file] });
  threads.updateTurn(thread, {
    presented: [...(turn?.presented ?? []), file],
    filesRevisionId: file.revisionId,
  });
}

/** Makes pictures for a price that the person allows first. Gives what it made. */
export async function makePictures(
  work: Work,
  text: string,
  {
    title,
    folder,
    scenes,
  }: { readonly title: string; readonly folder: string; readonly scenes: readonly Scene[] },
): Promise<readonly { readonly path: string; readonly title: string }[]> {
  const { cloud, thread, pause, once } = work;
  const outputs = scenes.map((scene) => ({ path: `${folder}/${scene}.png`, title: scene }));
  const plan: WorkRecord = {
    title,
    state: WorkState.ASKING,
    fileCount: scenes.length,
    stepCount: 1,
    price: { nanousd: BigInt(pictureNanousd * scenes.length) },
    steps: [
      {
        id: "draw",
        name: "Draw the pictures",
        kind: WorkStepKind.APP,
        state: WorkStepState.PLANNED,
        modelName,
        nanousd: BigInt(pictureNanousd * scenes.length),
      },
    ],
    files: outputs.map((output) => ({
      ...output,
      id: output.title,
      stepId: "draw",
      kind: WorkFileKind.IMAGE,
      state: WorkStepState.PLANNED,
      nanousd: BigInt(pictureNanousd),
      modelName,
      resolution: "1200 × 1500",
    })),
  };
  const call = {
    name: "make_pictures",
    arguments: { pictures: [...scenes] },
    shown: { case: "work" as const, value: plan },
    lastsMs: 0,
  };
  const card = { kind: ApprovalCardKind.WORK, title, detail: `Make ${scenes.length} pictures`, work: plan };
  const { callId, state } = await askConsent(work, text, { call, card });
  const tell = (change: WorkRecord) =>
    cloud.threads.append(thread, { case: "work", value: { ...plan, id: callId, ...change } });
  if (state !== "approved") {
    await once(() => Boolean(tell({ state: WorkState.STOPPED })));
    return [];
  }
  for (const [index, scene] of scenes.entries())
    await once(async () => {
      if (index === 0) tell({ state: WorkState.RUNNING });
      const phase = `drawing ${index + 1} of ${scenes.length}`;
      cloud.threads.updateTurn(thread, { progress: create(TurnProgressSchema, { phase }) });
      await pause(2_500);
      const { png, width, height } = await drawScene(scene);
      const facts = { workId: callId, modelName, resolution: `${width} × ${height}`, width, height };
      present(work, png, { ...outputs[index]!, ...facts, costNanousd: BigInt(pictureNanousd) });
      pay(cloud, thread, drawing, pictureNanousd / nanousdPerCredit);
      tell({
        state: index < scenes.length - 1 ? WorkState.RUNNING : WorkState.DONE,
        madeCount: index + 1,
        spent: { nanousd: BigInt(pictureNanousd * (index + 1)) },
      });
      return true;
    });
  await once(() => {
    cloud.threads.updateTurn(thread, { progress: undefined });
    return true;
  });
  await work.run(callId, { ...call, result: { made: outputs.length } });
  return outputs;
}

/** Puts a note where everybody in the organization can open it; gives its path. */
export function saveToLibrary({ cloud, thread }: Work, name: string, text: string): string {
  const library = openRepository(cloud, thread.workspaceId, "library");
  putFile(cloud, library, name, Buffer.from(text), { personId: authorOf(cloud, thread) });
  return `/${name}`;
}

/** Tells whether there was something to remove. */
export function removeFromLibrary({ cloud, thread }: Work, name: string): boolean {
  const library = openRepository(cloud, thread.workspaceId, "library");
  const node = nodeAtPath(treeAt(library), library.rootId, name);
  if (node) commit(cloud, library, authorOf(cloud, thread), `Delete ${name}`, { [node.id]: null });
  return node !== undefined;
}
