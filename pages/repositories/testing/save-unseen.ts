import type { RepositorySource } from "../branches.ts";
import { contentManifestOf } from "../content-manifest.ts";
import { commitEdits, nowNs } from "../edits.ts";
import { resolveNode } from "../nodes.ts";
import { baseName } from "../path-names.ts";
import { uploadOrSave } from "../upload.ts";

/** Saves a file as a computer does that hasn't seen its newest version yet, so that both are kept. */
export async function saveUnseen(source: RepositorySource, path: string, text: string): Promise<void> {
  const name = baseName(path);
  const file = new File([text], name);
  const { nodeId } = await resolveNode(source, path);
  const node = { ref: { case: "nodeId", value: nodeId } } as const;
  await uploadOrSave({
    source,
    manifest: await contentManifestOf(file),
    file,
    name,
    commit: (content, request) => {
      const value = { node, observedAdmissionId: "", content, mtimeNs: nowNs() };
      return commitEdits(
        source,
        `Upload ${name}`,
        [{ edit: { case: "writeFile", value } }],
        undefined,
        request,
      );
    },
  });
}
