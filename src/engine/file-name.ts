import { basename, extname } from "node:path";
import { longestFileNameBytes } from "~/packages/agreed/limits.ts";

const longestExtensionBytes = 32;

/** A name from outside made safe for the disk: one path component that every file system takes. */
export function fileName(given: string): string {
  const name = basename(given).replaceAll("\0", "");
  if (!name || name === "." || name === "..") return "File";
  if (Buffer.byteLength(name) <= longestFileNameBytes) return name;
  const extension = extname(name);
  const kept = Buffer.byteLength(extension) <= longestExtensionBytes ? extension : "";
  const bytes = Buffer.from(name.slice(0, name.length - kept.length));
  let end = longestFileNameBytes - Buffer.byteLength(kept);
  while (isInsideCharacter(bytes[end]!)) end -= 1;
  return bytes.toString("utf8", 0, end) + kept;
}

/** In UTF-8 only a character's first byte has other leading bits. */
function isInsideCharacter(byte: number): boolean {
  return byte >> 6 === 0b10;
}
