import { readFileSync } from "node:fs";
import { join } from "node:path";
import { sampleFiles } from "~/packages/samples/files.ts";
import { sampleOrganizations, sampleWorkspaces } from "~/packages/samples/studio.ts";
import type { Cloud } from "../cloud.ts";
import type { NodeRecord, RepositoryRecord } from "../state.ts";
import { store } from "./contents.ts";
import { preparePreview } from "./previews.ts";
import { commit, fileId, nanoseconds, openRepository } from "./repositories.ts";
import { nodeAtPath, treeAt } from "./tree.ts";

const folder = join(import.meta.dirname, "../../../packages/samples/files");

/** Puts the sample files into the places of the sample workspaces, each as a change of its own. */
export function addSampleFiles(cloud: Cloud): void {
  for (const workspace of sampleWorkspaces) {
    openRepository(cloud, workspace.id, "library");
    const members = sampleOrganizations.find((one) => one.id === workspace.organizationId)!.members;
    for (const { personId } of members) openRepository(cloud, workspace.id, "personal", personId);
  }
  for (const sample of sampleFiles) {
    const repository = openRepository(cloud, sample.workspaceId, sample.place, sample.ownerId);
    const bytes = "text" in sample ? Buffer.from(sample.text) : readFileSync(join(folder, sample.file));
    const admission = store(cloud, repository, bytes);
    const name = sample.path.split("/").at(-1)!;
    addFile(cloud, repository, sample.path, admission.id, sample.authorId);
    const read = (file: string | undefined) => file && readFileSync(join(folder, file));
    preparePreview(cloud, repository, admission, name, {
      picture: read(sample.picture) || undefined,
      pdf: read(sample.pdf) || undefined,
    });
  }
}

function addFile(
  cloud: Cloud,
  repository: RepositoryRecord,
  path: string,
  admissionId: string,
  authorId: string,
): void {
  const changes: Record<string, NodeRecord> = {};
  const names = path.split("/");
  let parentId = repository.rootId;
  for (const [index, name] of names.entries()) {
    const isFile = index === names.length - 1;
    const known = nodeAtPath(treeAt(repository), repository.rootId, names.slice(0, index + 1).join("/"));
    const id = known?.id ?? fileId();
    if (!known || isFile)
      changes[id] = {
        id,
        parentId,
        kind: isFile ? "file" : "directory",
        name,
        mtimeNs: nanoseconds(cloud.now()),
        admissionId: isFile ? admissionId : "",
      };
    parentId = id;
  }
  commit(cloud, repository, authorId, `Upload ${names.at(-1)}`, changes);
}
