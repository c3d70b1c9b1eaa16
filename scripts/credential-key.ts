import { createPublicKey, generateKeyPairSync } from "node:crypto";
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

const file = join(import.meta.dirname, "../.zumo/credential-key.pem");

/**
 * The local service's private key for uploaded credentials. It is made when it is first needed, for this
 * machine alone, and lies where nothing is ever committed.
 */
export function credentialPrivateKey(): string {
  if (!existsSync(file)) {
    const { privateKey } = generateKeyPairSync("rsa", {
      modulusLength: 3072,
      privateKeyEncoding: { type: "pkcs8", format: "pem" },
      publicKeyEncoding: { type: "spki", format: "pem" },
    });
    mkdirSync(dirname(file), { recursive: true });
    try {
      writeFileSync(file, privateKey, { mode: 0o600, flag: "wx" });
    } catch {
      // Another process made one at the same moment; both use that one.
    }
  }
  return readFileSync(file, "utf8");
}

/** Its public half, which a development build of the pages seals credentials with. */
export function credentialPublicKey(): string {
  return createPublicKey(credentialPrivateKey()).export({ type: "spki", format: "pem" }) as string;
}
