import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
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
