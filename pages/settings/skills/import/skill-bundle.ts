import { WordedError } from "~/pages/api/errors.ts";
import { slugify, trimTrailingHyphens } from "~/pages/api/slug.ts";
import { entryFile, readDroppedEntries } from "~/pages/repositories/drag/dropped-entries.ts";
import { skillFrontMatterName, skillNamePattern } from "./front-matter.ts";
import {
  archivePattern,
  type PlacedFile,
  readSkillArchive,
  skillImportByteLimit,
  skillImportFileLimit,
} from "./skill-archive.ts";

/** A skill that was made elsewhere, ready to be written. */
export interface SkillBundle {
  readonly name: string;
  /** Its SKILL.md. */
  readonly skillText: string;
  readonly files: readonly PlacedFile[];
  /** Every folder on the way to them, parents first. */
  readonly folders: readonly string[];
  /** Names of the files that a skill can't bring. */
  readonly leftOut: readonly string[];
}

const skillCodeFilePattern =
  /\.(?:sh|bash|zsh|fish|command|py|rb|pl|php|lua|js|mjs|cjs|ts|tsx|jsx|bat|cmd|ps1|exe|app|dmg|pkg|bin)$/i;

const skillFolderLimit = 200;
const tooBig = "That folder is too big to import as a skill. Add it in Finder instead.";

/** Reads a lone SKILL.md, or an archive. */
export async function readSkillFile(file: File): Promise<SkillBundle> {
  if (archivePattern.test(file.name)) {
    const { name, files } = await readSkillArchive(file);
    return readSkillFolder(name, files);
  }
  if (!isManifest(file)) throw new WordedError("Drop a SKILL.md, a folder with one in it, or a zip of one.");
  const skillText = await readManifest(file);
  const name = skillFrontMatterName(skillText);
  if (!name)
    throw new WordedError(
      "This SKILL.md doesn’t say its name. Put it in a folder named for the skill and drop that.",
    );
  return { name, skillText, files: [], folders: [], leftOut: [] };
}

export async function readSkillFolder(
  folderName: string,
  files: readonly PlacedFile[],
): Promise<SkillBundle> {
  const name = importedSkillSlug(folderName);
  if (!skillNamePattern.test(name)) throw new WordedError("That folder’s name can’t be used for a skill.");
  const manifest = files.find(({ file, folder }) => folder === "" && isManifest(file));
  if (!manifest)
    throw new WordedError(
      "No SKILL.md in that folder. A skill needs one at its top. To keep it as plain files, add it in Finder.",
    );
  const others = files.filter((one) => one !== manifest && !isHidden(one));
  const size = others.reduce((sum, { file }) => sum + file.size, 0);
  if (others.length > skillImportFileLimit || size > skillImportByteLimit) throw new WordedError(tooBig);
  const isCode = ({ file }: PlacedFile) => skillCodeFilePattern.test(file.name);
  const kept = others.filter((one) => !isCode(one));
  return {
    name,
    skillText: await readManifest(manifest.file),
    files: kept,
    folders: foldersOf(kept),
    leftOut: others.filter(isCode).map(({ file }) => file.name),
  };
}

/** Each is made by a call of its own, so there can't be any number of them. */
function foldersOf(files: readonly PlacedFile[]): readonly string[] {
  const folders = new Set<string>();
  for (const { folder } of files) {
    let path = "";
    for (const name of folder.split("/").slice(1)) {
      path += `/${name}`;
      folders.add(path);
      if (folders.size > skillFolderLimit) throw new WordedError(tooBig);
    }
  }
  return [...folders];
}

export async function readDroppedSkillFolder(
  directory: FileSystemDirectoryEntry,
  signal: AbortSignal,
): Promise<SkillBundle> {
  const { files } = await readDroppedEntries([directory], "/", signal);
  const top = `/${directory.name}`;
  return readSkillFolder(
    directory.name,
    await Promise.all(
      files.map(async ({ file, folder }) => ({
        file: await entryFile(file),
        folder: folder.slice(top.length),
      })),
    ),
  );
}

/** Reads what a folder chooser gave: each file's path begins with the chosen folder's name. */
export async function readPickedSkillFolder(files: readonly File[]): Promise<SkillBundle> {
  const [folderName = ""] = files[0]?.webkitRelativePath.split("/") ?? [];
  const placed = files.map((file) => {
    const folders = file.webkitRelativePath.split("/").slice(1, -1);
    return { file, folder: folders.map((one) => `/${one}`).join("") };
  });
  return readSkillFolder(folderName, placed);
}

/** Unlike a name that is being typed, it loses its last hyphen, before it is cut. */
function importedSkillSlug(text: string): string {
  return trimTrailingHyphens(slugify(text, Infinity)).slice(0, 64);
}

function readManifest(file: File): Promise<string> {
  if (file.size > skillImportByteLimit)
    throw new WordedError("That SKILL.md is too big to import as a skill.");
  return file.text();
}

function isManifest({ name }: File): boolean {
  return name.toLowerCase() === "skill.md";
}

function isHidden({ file, folder }: PlacedFile): boolean {
  return `${folder}/${file.name}`.includes("/.");
}
