/*
 * Fills the state with sign-ins and computers from the samples, turning their ages in minutes into
 * times before the cloud's now.
 */
import { randomBytes, randomUUID } from "node:crypto";
import { sampleDevices, sampleMacs } from "~/packages/samples/devices.ts";
import type { Cloud } from "./cloud.ts";

const minuteMs = 60_000;

/** Signs the sample people in elsewhere, and connects their Macs. Nobody has the tokens. */
export function addSampleDevices({ state, now }: Cloud): void {
  const ago = (minutes: number) => now() - minutes * minuteMs;
  for (const { signedInMinutesAgo, usedMinutesAgo, ...device } of sampleDevices)
    state.signIns.push({
      ...device,
      id: randomUUID(),
      tokenDigest: unknownDigest(),
      signedInAt: ago(signedInMinutesAgo),
      lastUsedAt: ago(usedMinutesAgo),
      organizationId: "",
      workspaceId: "",
    });
  // The list is copied, as a computer's `sharedWith` may change and the sample's must not.
  for (const { seenMinutesAgo, sharedWith, ...mac } of sampleMacs)
    state.computers.push({
      ...mac,
      id: randomUUID(),
      bootstrapDigest: unknownDigest(),
      isRemoved: false,
      sharedWith: [...sharedWith],
      lastSeenAt: ago(seenMinutesAgo),
    });
}

/**
 * 64 random hexadecimal digits rather than a token's digest, so there is no token to go with them.
 */
function unknownDigest(): string {
  return randomBytes(32).toString("hex");
}
