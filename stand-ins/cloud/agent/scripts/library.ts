import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { contentOf } from "../../files/contents.ts";
import { openRepository } from "../../files/repositories.ts";
import { treeAt } from "../../files/tree.ts";
import { removeFromLibrary, saveToLibrary } from "../making.ts";
import type { Call, Work } from "../work.ts";

const note = "Palette.md";
const palette = `# Palette

- Oatmeal #f6efe4
- Terracotta #c96f4a
- Kiln brown #6f362b
- Ink blue #2f4858
`;

export const saveCall: Call = {
  name: "save_to_library",
  arguments: { files: [note] },
  step: { kind: StepKind.LIBRARY_SAVE },
};

export const removeCall: Call = {
  name: "remove_from_library",
  arguments: { files: [note] },
  step: { kind: StepKind.LIBRARY_REMOVE },
};

/** What was done, as the app's Library line reads it. */
export async function savePalette(work: Work): Promise<Call> {
  const to = await work.once(() => saveToLibrary(work, note, palette));
  return { ...saveCall, result: { counts: { saved: 1, failed: 0 }, saved: [{ to }] } };
}

export async function removePalette(work: Work): Promise<Call> {
  const removed = (await work.once(() => removeFromLibrary(work, note))) ? 1 : 0;
  return {
    ...removeCall,
    result: { counts: { removed, failed: 1 - removed }, removed: removed ? [{ path: `/${note}` }] : [] },
  };
}

/** Reads the Library's brand kit, and says what it will keep to. */
export async function learnBrand(work: Work): Promise<void> {
  await work.act("I’ll read what you have on it.", [
    { name: "search_files", step: { kind: StepKind.SEARCH } },
  ]);
  const notes = await work.once(() => brandNotes(work));
  if (notes.length === 0) {
    await work.say(
      "There is no brand kit in your Library yet. Put one there, with your logo and colours, and I’ll keep to it.",
    );
    return;
  }
  await work.offer(
    `This is what I’ll keep to:\n\n${notes.join("\n")}\n\nIt says nothing about the tone. Shall we settle that, too?`,
    { text: "Ask me in a page" },
  );
}

/** A line for each thing in a brand kit that somebody has written a note on. */
function brandNotes({ cloud, thread }: Work): readonly string[] {
  const library = openRepository(cloud, thread.workspaceId, "library");
  return [...treeAt(library).values()]
    .filter(({ name }) => name === "kit.json")
    .flatMap((node) => {
      const { kind, assets } = kitIn(contentOf(cloud, node)?.toString() ?? "");
      return kind === "brand" ? (assets ?? []) : [];
    })
    .flatMap(({ role, note: words }) =>
      role && words ? [`- **${role[0]!.toUpperCase()}${role.slice(1)}**: ${words}`] : [],
    );
}

interface Kit {
  readonly kind?: string;
  readonly assets?: readonly { readonly role?: string; readonly note?: string }[];
}

function kitIn(text: string): Kit {
  try {
    return JSON.parse(text) as Kit;
  } catch {
    return {};
  }
}
