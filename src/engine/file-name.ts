import { basename, extname } from "node:path";

const longestNameBytes = 255;
const longestExtensionBytes = 32;

/** A name from outside made safe for the disk: one path component that every file system takes. */
export function fileName(given: string): string {
  const name = basename(given).replaceAll("\0", "");
  if (!name || name === "." || name === "..") return "File";
  if (Buffer.byteLength(name) <= longestNameBytes) return name;
  const extension = extname(name);
  const kept = Buffer.byteLength(extension) <= longestExtensionBytes ? extension : "";
  const characters = Array.from(name.slice(0, name.length - kept.length));
  while (Buffer.byteLength(characters.join("") + kept) > longestNameBytes) characters.pop();
  return characters.join("") + kept;
}
