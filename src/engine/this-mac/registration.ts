import { createHash, randomBytes } from "node:crypto";
import { join } from "node:path";
import { isDeepStrictEqual } from "node:util";
import { readSecret, writeSecret } from "./secret-files.ts";

/** This Mac's enrollment, as its file keeps it. Keys of other versions stay in the file. */
export interface Registration {
  readonly endpoint: string;
  readonly userID: string;
  readonly workspaceID: string;
  readonly workspaceName: string;
  readonly nodeID: string;
  /** The secret that this Mac proves itself with; the API knows only its digest. */
  readonly bootstrapToken: string;
  /** Absent until the first enrollment call succeeded. */
  readonly gatewayURL?: string;
  /** The coding agents that the person keeps from working here, by the daemon's names. */
  readonly declinedAgents?: readonly string[];
  /** The folders in which the daemon found those agents. */
  readonly agentPath?: readonly string[];
}

export const registrationFile = "registration.json";
export const configurationFile = "config.json";

export async function readRegistration(folder: string): Promise<Registration | undefined> {
  return registration(await readSecret(join(folder, registrationFile)));
}

export function writeRegistration(folder: string, record: Registration): Promise<void> {
  return writeSecret(folder, registrationFile, record);
}

function registration(value: unknown): Registration | undefined {
  if (value === undefined) return undefined;
  const record = (typeof value === "object" && value !== null ? value : {}) as Registration;
  const { endpoint, userID, workspaceID, workspaceName, nodeID, bootstrapToken } = record;
  const { gatewayURL, declinedAgents, agentPath } = record;
  const isSound =
    [endpoint, userID, workspaceID, nodeID].every(isName) &&
    typeof workspaceName === "string" &&
    typeof bootstrapToken === "string" &&
    /^[\w-]{43}$/.test(bootstrapToken) &&
    (gatewayURL === undefined || isName(gatewayURL)) &&
    [declinedAgents, agentPath].every(
      (list: unknown) => list === undefined || (Array.isArray(list) && list.every(isName)),
    );
  if (!isSound) throw new Error("This Mac’s enrollment can’t be read. Its files were kept.");
  return record;
}

function isName(value: unknown): boolean {
  return typeof value === "string" && value !== "";
}

/** Writes what the daemon connects with. True when a running daemon must read it anew. */
export async function configure(folder: string, record: Registration): Promise<boolean> {
  const { nodeID, gatewayURL, bootstrapToken, declinedAgents, agentPath } = record;
  const next = {
    node_id: nodeID,
    gateway_url: gatewayURL,
    bootstrap_token: bootstrapToken,
    ...(declinedAgents && { declined_agents: declinedAgents }),
    ...(agentPath && { agent_path: agentPath }),
  };
  const known = (await readSecret(join(folder, configurationFile))) as typeof next | null | undefined;
  if (known === undefined) {
    await writeSecret(folder, configurationFile, next);
    return false;
  }
  const isSame = (["node_id", "gateway_url", "bootstrap_token"] as const).every(
    (key) => known?.[key] === next[key],
  );
  if (!isSame) throw new Error("This Mac’s runtime is set up for another enrollment. Its files were kept.");
  if (isDeepStrictEqual(known, next)) return false;
  await writeSecret(folder, configurationFile, next);
  return true;
}

export function newBootstrapToken(): string {
  return randomBytes(32).toString("base64url");
}

export function bootstrapDigest({ bootstrapToken }: Registration): Uint8Array {
  return createHash("sha256").update(bootstrapToken).digest();
}
