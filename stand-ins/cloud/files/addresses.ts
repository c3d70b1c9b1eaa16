import type { Cloud } from "../cloud.ts";
import { isSigned, signature } from "../signed-address.ts";

const lifeMs = 60 * 60_000;

interface SignedAddress {
  readonly url: string;
  readonly expiresAtNs: bigint;
}

/** An address that reads or takes bytes without a session, for an hour. */
export function signedAddress(cloud: Cloud, path: string): SignedAddress {
  const expiresAt = cloud.now() + lifeMs;
  return {
    url: `${cloud.origin()}${path}?signature=${signature(cloud.state.secret, path, expiresAt)}`,
    expiresAtNs: BigInt(expiresAt) * 1_000_000n,
  };
}

export function isSignedAddress(cloud: Cloud, url: URL): boolean {
  return isSigned(cloud.state.secret, url.pathname, url.searchParams.get("signature") ?? "", cloud.now());
}
