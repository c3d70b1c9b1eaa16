/*
 * Fills a cloud with the sample data: first the places, then the files in their listed order.
 * Opening is repeatable, so the second pass finds the places of the first.
 */
import { sampleFiles } from "~/packages/samples/files.ts";
import { sampleOrganizations, sampleWorkspaces } from "~/packages/samples/studio.ts";
import type { Cloud } from "../cloud.ts";
import { putFile } from "./put-file.ts";
import { openRepository } from "./repositories.ts";
import { readSample } from "./sample-contents.ts";

/** Puts the sample files into the places of the sample workspaces, each as a change of its own. */
export function addSampleFiles(cloud: Cloud): void {
  for (const workspace of sampleWorkspaces) {
    openRepository(cloud, workspace.id, "library");
    const members = sampleOrganizations.find((one) => one.id === workspace.organizationId)!.members;
    // Every member gets a personal place, also those for whom no sample file is listed.
    for (const { personId } of members) openRepository(cloud, workspace.id, "personal", personId);
  }
  for (const sample of sampleFiles) {
    const repository = openRepository(cloud, sample.workspaceId, sample.place, sample.ownerId);
    // A sample carries its text itself or names a file on disk.
    const bytes = "text" in sample ? Buffer.from(sample.text) : readSample(sample.file);
    putFile(cloud, repository, sample.path, bytes, { personId: sample.authorId });
  }
}
