import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { createFolder, ensureFolder } from "~/pages/repositories/folders.ts";
import { baseName, joinPath, parentPath } from "~/pages/repositories/path-names.ts";
import { skillManifestName } from "~/pages/repositories/skill-paths.ts";
import { uploadFile } from "~/pages/repositories/upload-file.ts";
import { setSkillFrontMatterName } from "./front-matter.ts";
import type { SkillBundle } from "./skill-bundle.ts";

/** Writes a skill under a name, one step after the other. What is there when a step fails stays. */
export async function writeImportedSkill(
  source: RepositorySource,
  { skillText, files, folders }: SkillBundle,
  name: string,
): Promise<void> {
  const top = joinPath(await ensureFolder(source, "/", "Skills"), name);
  await createFolder(source, parentPath(top), name);
  for (const folder of folders) await createFolder(source, parentPath(top + folder), baseName(folder));
  const text = setSkillFrontMatterName(skillText, name);
  await uploadFile(source, top, new File([text], skillManifestName, { type: "text/markdown" }));
  for (const { file, folder } of files) await uploadFile(source, top + folder, file);
}
