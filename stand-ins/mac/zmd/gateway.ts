import { join } from "node:path";
import { readJson } from "../json-file.ts";

/** A Space as the drive shows it. */
export interface Volume {
  readonly name: string;
  readonly repository: string;
}

interface Configuration {
  readonly node_id: string;
  readonly gateway_url: string;
  readonly bootstrap_token: string;
}

/** Connects, or stays connected. "refused" when the gateway doesn't know this Mac, nothing when it is away. */
export async function reachGateway(support: string): Promise<readonly Volume[] | "refused" | undefined> {
  const answer = await ask(support, "", undefined);
  if (answer?.status === 403) return "refused";
  return answer?.ok ? ((await answer.json()) as { readonly volumes: readonly Volume[] }).volumes : undefined;
}

/** Uploads one file; gives the answer's status, 0 for none. */
export async function callGateway(support: string, path: string, bytes: Buffer): Promise<number> {
  return (await ask(support, path, bytes))?.status ?? 0;
}

async function ask(support: string, path: string, body: Buffer | undefined): Promise<Response | undefined> {
  const config = readJson(join(support, "config.json")) as Configuration | undefined;
  if (!config) return undefined;
  const place = path.split("/").map(encodeURIComponent).join("/");
  return fetch(`${config.gateway_url}/${place}`, {
    headers: { authorization: `Bearer ${config.node_id}:${config.bootstrap_token}` },
    ...(body && { method: "PUT", body: new Uint8Array(body) }),
    signal: AbortSignal.timeout(5000),
  }).catch(() => undefined);
}
