import type { Cloud } from "../cloud.ts";
import { readContent } from "../files/contents.ts";
import { putFile } from "../files/put-file.ts";
import { nodeAtPath, treeAt } from "../files/tree.ts";
import { authorOf, placeOf } from "./place.ts";
import type { Thread } from "./threads.ts";

const path = "MEMORY.md";

/** Adds a line to the memory file of a chat's place, or takes it out. All else in the file is the person's own. */
export function noteMemory(cloud: Cloud, thread: Thread, description: string, isKept: boolean): void {
  const repository = placeOf(cloud, thread);
  const node = nodeAtPath(treeAt(repository), repository.rootId, path);
  const admission = cloud.state.admissions[node?.admissionId ?? ""];
  const text = admission ? readContent(cloud, admission).toString() : "# Memory\n\n";
  const line = `- ${description.replaceAll(/\s+/g, " ")}`;
  const others = text.split("\n").filter((one) => one !== line);
  const next = isKept ? `${others.join("\n").trimEnd()}\n${line}\n` : others.join("\n");
  if (next === text) return;
  const message = isKept ? "Remember" : "Forget";
  putFile(cloud, repository, path, Buffer.from(next), { personId: authorOf(cloud, thread), message });
}
