import { workspaceClient } from "~/pages/api/clients/workspace.ts";
import { restoredFromDisk } from "~/pages/base/kept-on-disk.ts";
import { keepValues } from "~/pages/base/kept-values.ts";
import { parseRecord, textOf } from "~/pages/base/records.ts";
import { getMainBranch, type RepositorySource } from "./branches.ts";
import { uniquePathInFolder } from "./folders.ts";
import { baseName, shownNameOf } from "./path-names.ts";
import { dropUnsavedEdit, noteSentEdit, unsavedEditKey, unsavedEditsIn } from "./unsaved-edits.ts";
import { writeTextFile } from "./write-text-file.ts";

interface SharedPlace {
  readonly repositoryId: string;
  readonly name: string;
}

/** The Spaces that the person has been in, by repository. Like unsaved edits, they outlive the window. */
const known = keepValues<{ readonly workspaceId: string; readonly name: string }>("place", {
  write: (place) => JSON.stringify(place),
  read(text) {
    const { workspaceId, name } = parseRecord(text) ?? {};
    return { workspaceId: textOf(workspaceId), name: textOf(name) };
  },
});

/** Says where somebody's words from a Space's files are, for as long as they are out of it. */
type Tell = (repositoryId: string, name: string, detail: string) => void;

let carrying = Promise.resolve();

/**
 * Whoever is no longer in a Space keeps what they had typed into its files, as files of their own. `places` are all Spaces
 * of the workspace that the person is in now. What fails is tried again with the next list of them.
 */
export function carryLostEdits(
  workspaceId: string,
  places: readonly SharedPlace[],
  tell: Tell,
): Promise<void> {
  // One after another, so that nothing is carried twice.
  carrying = carrying.then(() => carry(workspaceId, places, tell)).catch(() => undefined);
  return carrying;
}

async function carry(workspaceId: string, places: readonly SharedPlace[], tell: Tell): Promise<void> {
  await restoredFromDisk();
  for (const { repositoryId, name } of places) {
    if (!repositoryId || known.get(repositoryId)?.name === name) continue;
    known.change([repositoryId, { workspaceId, name }]);
  }
  for (const [repositoryId, place] of known.entries()) {
    if (place.workspaceId !== workspaceId || places.some((one) => one.repositoryId === repositoryId))
      continue;
    for (const [path, edit] of unsavedEditsIn(repositoryId)) {
      const key = unsavedEditKey(repositoryId, path);
      const own = await ownFiles(workspaceId);
      // The answer to an earlier try may have got lost.
      const sent = edit.sent?.map(({ admissionId }) => admissionId);
      const target = await uniquePathInFolder(own, "/", baseName(path), undefined, sent);
      const sending = (admissionId: string): void => noteSentEdit(key, edit, admissionId);
      await writeTextFile(own, target, edit.text, "", { sent, sending });
      dropUnsavedEdit(key);
      const detail = `What you were writing there is in your own files now, as ${shownNameOf(target)}.`;
      tell(repositoryId, place.name, detail);
    }
    known.change([repositoryId, undefined]);
  }
}

async function ownFiles(workspaceId: string): Promise<RepositorySource> {
  const { workspaces } = await workspaceClient.listWorkspaces({});
  const repoId = workspaces.find(({ id }) => id === workspaceId)?.personalRepositoryId ?? "";
  const repository = { workspaceId, repoId };
  return { repository, branchId: (await getMainBranch(repository)).branchId };
}
