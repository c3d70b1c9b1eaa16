import { create } from "@bufbuild/protobuf";
import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { EditSchema } from "~/packages/api/gen/zumo/zmfs/v1/edit_pb.ts";
import type { Cloud } from "../../cloud.ts";
import { contentOf, store } from "../../files/contents.ts";
import { applyEdits } from "../../files/edits.ts";
import { nanoseconds } from "../../files/repositories.ts";
import { pathOf, treeAt } from "../../files/tree.ts";
import type { NodeRecord, RepositoryRecord } from "../../records.ts";
import { authorOf, placeOf } from "../place.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";

const editingMs = 6_000;

/** Tidies the text file that the message names. Whoever saves it meanwhile keeps their version beside the agent's. */
export async function tidyFile(work: Work, { text }: Reading): Promise<void> {
  const { cloud, thread } = work;
  const repository = placeOf(cloud, thread);
  const seen = await work.once(() => namedFile(repository, text) ?? null);
  if (!seen) {
    await work.say("Which file shall I tidy? Name a Markdown file of yours, such as Brief.md.");
    return;
  }
  const { name } = seen;
  await work.act(`I’ll go through ${name} and leave your words alone.`, [
    { name: "edit_file", step: { kind: StepKind.NOTES }, lastsMs: editingMs },
  ]);
  const outcome = await work.once(() => {
    if (!treeAt(repository).has(seen.id)) return "gone";
    const edit = tidied(cloud, repository, seen);
    return applyEdits(cloud, repository, authorOf(cloud, thread), `Tidy ${name}`, [edit]).outcome;
  });
  await work.say(
    outcome === "gone"
      ? `${name} was deleted while I was working on it, so I left it at that.`
      : outcome === "conflict"
        ? `Somebody saved ${name} while I was working on it, so I kept both versions. Open the file’s info to choose what stays.`
        : `${name} is tidy. How it was before is in its version history.`,
  );
}

function namedFile(repository: RepositoryRecord, text: string): NodeRecord | undefined {
  const tree = treeAt(repository);
  return [...tree.values()]
    .filter(({ name }) => name.endsWith(".md") && text.toLowerCase().includes(name.toLowerCase()))
    .toSorted((one, other) => pathOf(tree, one).length - pathOf(tree, other).length)[0];
}

/** The edit is based on what the agent read, however long ago that was. */
function tidied(cloud: Cloud, repository: RepositoryRecord, seen: NodeRecord) {
  const { id, admissionId } = seen;
  const words = contentOf(cloud, seen)?.toString() ?? "";
  const text = `${words.replace(/[ \t]+$/gm, "").trim()}\n\n*Tidied by Zumo.*\n`;
  const { chunks, length } = store(cloud, repository, Buffer.from(text));
  return create(EditSchema, {
    edit: {
      case: "writeFile",
      value: {
        node: { ref: { case: "nodeId", value: id } },
        observedAdmissionId: admissionId,
        content: {
          case: "manifest",
          value: {
            totalLength: BigInt(length),
            chunks: chunks.map((chunk) => ({ digest: chunk.digest, length: BigInt(chunk.length) })),
          },
        },
        mtimeNs: BigInt(nanoseconds(cloud.now())),
      },
    },
  });
}
