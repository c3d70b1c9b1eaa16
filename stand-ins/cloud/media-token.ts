import type { Cloud } from "./cloud.ts";
import { isSigned, signature } from "./signed-address.ts";

/** A page fetches its session every 45 minutes, so a token must outlive that. */
const turnMs = 60 * 60_000;

/** The token of media addresses. It changes every hour and works for one hour more. */
export function mediaToken(cloud: Cloud): string {
  return signature(cloud.state.secret, "media", (Math.floor(cloud.now() / turnMs) + 2) * turnMs);
}

export function isMediaToken(cloud: Cloud, token: string): boolean {
  return isSigned(cloud.state.secret, "media", token, cloud.now());
}
