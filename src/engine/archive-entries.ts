import { open, type FileHandle } from "node:fs/promises";

const link = 0o120000;
const typeMask = 0o170000;

/**
 * Fails when unpacking an archive could write outside its folder: through a name that leads out, or through
 * a link that the archive itself put in the way. The signature is checked only after unpacking.
 */
export async function refuseStrayEntries(archive: string): Promise<void> {
  const file = await open(archive);
  try {
    const entries = entriesOf(await readDirectory(file));
    // The system's volumes take names that differ only in case for one.
    const names = entries.map(({ name }) => name.toLowerCase().normalize("NFC").replace(/\/$/, ""));
    const links = new Set(names.filter((_, index) => (entries[index]!.mode & typeMask) === link));
    const strays = names.filter(
      (name, index) =>
        name.split("/").some((part) => ["", ".", ".."].includes(part)) ||
        parents(name).some((parent) => links.has(parent)) ||
        (links.has(name) && names.indexOf(name) !== index),
    );
    if (strays.length) throw new Error(`the update writes outside its folder: ${strays[0]}`);
  } finally {
    await file.close();
  }
}

interface Entry {
  readonly name: string;
  readonly mode: number;
}

/** The archive's table of contents, which stands at its end. */
async function readDirectory(file: FileHandle): Promise<Buffer> {
  const { size } = await file.stat();
  // The end record is 22 bytes and a comment of at most 65,535.
  const tail = await read(file, Math.max(0, size - 65_557), Math.min(size, 65_557));
  const end = tail.lastIndexOf("PK\u0005\u0006");
  if (end < 0 || end + 22 > tail.length) throw new Error("the update isn't an archive");
  return read(file, tail.readUInt32LE(end + 16), tail.readUInt32LE(end + 12));
}

function entriesOf(directory: Buffer): readonly Entry[] {
  const entries: Entry[] = [];
  for (let at = 0; at + 46 <= directory.length;) {
    const nameLength = directory.readUInt16LE(at + 28);
    entries.push({
      name: directory.toString("utf8", at + 46, at + 46 + nameLength),
      mode: directory.readUInt32LE(at + 38) >>> 16,
    });
    at += 46 + nameLength + directory.readUInt16LE(at + 30) + directory.readUInt16LE(at + 32);
  }
  return entries;
}

function parents(name: string): readonly string[] {
  const parts = name.split("/");
  return parts.slice(1).map((_, index) => parts.slice(0, index + 1).join("/"));
}

async function read(file: FileHandle, position: number, length: number): Promise<Buffer> {
  const { size } = await file.stat();
  if (position + length > size) throw new Error("the update's archive is cut short");
  const { buffer } = await file.read(Buffer.alloc(length), 0, length, position);
  return buffer;
}
