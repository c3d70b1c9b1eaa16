import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { linkSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import type { SafeStorage } from "electron";
import { complete } from "../complete.ts";

const method = "aes-256-gcm";
const [ivLength, tagLength] = [12, 16];
/** Sealed texts begin with the version of their encryption, as the framework's do. */
const version = Buffer.from("v10");

/** Seals text with a key of the person's own, kept apart from every app's data folder as a keychain would. */
export const safeStorage = complete("safeStorage", {
  isAsyncEncryptionAvailable: async () => true,
  encryptStringAsync: async (text) => encrypt(text),
  decryptStringAsync: async (sealed) => ({ result: decrypt(sealed), shouldReEncrypt: false }),
} satisfies Partial<SafeStorage>);

function encrypt(text: string): Buffer {
  const iv = randomBytes(ivLength);
  const cipher = createCipheriv(method, key(), iv);
  const body = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
  return Buffer.concat([version, iv, cipher.getAuthTag(), body]);
}

function decrypt(versioned: Buffer): string {
  if (!versioned.subarray(0, version.length).equals(version)) throw new Error("This text isn’t encrypted.");
  const sealed = versioned.subarray(version.length);
  const decipher = createDecipheriv(method, key(), sealed.subarray(0, ivLength));
  decipher.setAuthTag(sealed.subarray(ivLength, ivLength + tagLength));
  return Buffer.concat([decipher.update(sealed.subarray(ivLength + tagLength)), decipher.final()]).toString(
    "utf8",
  );
}

/** A keychain whose folder can't be made refuses the app, while it goes on saying that it is there. */
function key(): Buffer {
  const data = process.env["XDG_DATA_HOME"] || join(homedir(), ".local/share");
  const folder = process.env["STAND_IN_KEYCHAIN"] ?? join(data, "stand-in-keychain");
  const file = join(folder, "key");
  try {
    return readFileSync(file);
  } catch {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const draft = join(folder, `${process.pid}-${randomBytes(4).toString("hex")}`);
    writeFileSync(draft, randomBytes(32), { mode: 0o600 });
    try {
      // Of two apps that start at once, the first to link its key wins.
      linkSync(draft, file);
    } catch {}
    rmSync(draft);
    return readFileSync(file);
  }
}
