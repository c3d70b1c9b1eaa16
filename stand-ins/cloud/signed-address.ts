/*
 * Makes and checks expiring HMAC words; isSigned reads the expiry from the word, then recomputes
 * the whole word with it, so a changed expiry fails too.
 */
import { createHmac, timingSafeEqual } from "node:crypto";

/** A word that proves, until it expires, that this service handed out `subject`. */
export function signature(secret: string, subject: string, expiresAt: number): string {
  const proof = createHmac("sha256", secret).update(`${subject}\n${expiresAt}`).digest("base64url");
  return `${expiresAt.toString(36)}.${proof}`;
}

export function isSigned(secret: string, subject: string, word: string, now: number): boolean {
  const expiresAt = Number.parseInt(word.split(".")[0] ?? "", 36);
  // Written as a negation so that NaN, from an unreadable expiry, is refused as well.
  if (!(expiresAt > now)) return false;
  const expected = Buffer.from(signature(secret, subject, expiresAt));
  const given = Buffer.from(word);
  // timingSafeEqual throws on buffers of different lengths, so these are compared first.
  return given.length === expected.length && timingSafeEqual(given, expected);
}
