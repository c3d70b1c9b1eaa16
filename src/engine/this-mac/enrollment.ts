import { precondition } from "./failures.ts";
import { bootstrapDigest, type Registration, writeRegistration } from "./registration.ts";
import type { ThisMac } from "./state.ts";

/** Tells the API about this Mac; it learns the token's digest, never the token. `rekey` takes the Mac over. */
export async function enrollment(
  { computers, state }: ThisMac,
  record: Registration,
  rekey: boolean,
): Promise<string> {
  const { gatewayUrl } = await computers.enrollLocalComputer({
    workspaceId: record.workspaceID,
    computerId: record.nodeID,
    name: state.name || "This Mac",
    bootstrapSha256: bootstrapDigest(record),
    rekey,
  });
  return gatewayUrl;
}

/** Enrolls this Mac, or renews that, and gives the record with its gateway. */
export async function enroll(mac: ThisMac, record: Registration, rekey: boolean): Promise<Registration> {
  const { state } = mac;
  state.enrolling = true;
  mac.publish();
  try {
    const gatewayURL = await enrollment(mac, record, rekey);
    state.enrollments += 1;
    if (record.gatewayURL && record.gatewayURL !== gatewayURL)
      throw precondition("Zumo moved this Mac’s gateway, so it can’t connect with its saved identity.");
    const enrolled = { ...record, gatewayURL };
    if (!record.gatewayURL) {
      await writeRegistration(mac.folder, enrolled);
      state.saved = enrolled;
    }
    state.error = "";
    return enrolled;
  } finally {
    state.enrolling = false;
  }
}
