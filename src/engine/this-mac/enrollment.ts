import { displacedMessage, failure, precondition, refusal } from "./failures.ts";
import { bootstrapDigest, readRegistration, type Registration, writeRegistration } from "./registration.ts";
import type { Enrollment, ThisMac } from "./state.ts";

/** Reads again as what this Mac is enrolled. */
export async function readEnrollment(mac: ThisMac): Promise<Registration | undefined> {
  return know(mac, await readRegistration(mac.folder));
}

/** Keeps as what this Mac is enrolled from now on. */
export async function keepEnrollment(mac: ThisMac, record: Registration): Promise<void> {
  await writeRegistration(mac.folder, record);
  know(mac, record);
}

/** This Mac's files were moved aside, and its enrollment with them. */
export function forgetEnrollment(mac: ThisMac): void {
  know(mac, undefined);
}

function know(mac: ThisMac, saved: Registration | undefined): Registration | undefined {
  Object.assign(mac.state, { saved } satisfies Partial<Enrollment>);
  return saved;
}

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
    if (!record.gatewayURL) await keepEnrollment(mac, enrolled);
    forgetFailure(mac);
    return enrolled;
  } finally {
    state.enrolling = false;
    mac.publish();
  }
}

/** Takes in why this Mac couldn't be enrolled. Answers whether trying again may help. */
export function enrollmentFailed(mac: ThisMac, cause: unknown): boolean {
  const kind = refusal(cause);
  change(mac, {
    ...(kind === "displaced" && { displaced: true }),
    ...(kind === "removed" && { removed: true }),
    error: kind === "displaced" ? displacedMessage : failure(cause),
  });
  return kind === undefined;
}

/** The person connects this Mac anew: who else claimed or removed it counts no more. */
export function claim(mac: ThisMac): void {
  change(mac, { displaced: false, removed: false });
}

export function forgetFailure(mac: ThisMac): void {
  change(mac, { error: "" });
}

function change(mac: ThisMac, next: Partial<Enrollment>): void {
  Object.assign(mac.state, next);
  mac.publish();
}
