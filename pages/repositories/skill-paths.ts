// A skill is a folder of its own directly under the skills folder, with a manifest in it.

export const skillManifestName = "SKILL.md";

const folderPattern = /^\/skills\/[^/.]+$/i;
const manifestPattern = /^\/skills\/[^/.]+\/skill\.md$/i;
const insidePattern = /^\/?(skills\/([^/.]+))(?:\/|$)/i;

export function isSkillFolderPath(path: string): boolean {
  return folderPattern.test(path);
}

export function isSkillManifestPath(path: string): boolean {
  return manifestPattern.test(path);
}

/** The skill that a path belongs to: its folder, as it is written there, and its name. */
export function skillOfPath(path: string): { readonly skill: string; readonly name: string } | undefined {
  const [, folder, name] = insidePattern.exec(path) ?? [];
  return folder && name ? { skill: `/${folder}`, name } : undefined;
}

export function isInsideSkill(path: string): boolean {
  return skillOfPath(path) !== undefined && !isSkillFolderPath(path);
}
