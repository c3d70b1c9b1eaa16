import { tokenDigest } from "../caller.ts";
import type { Cloud } from "../cloud.ts";
import { isEnrolled } from "../enrolled.ts";
import { putFile } from "../files/put-file.ts";
import { repositoryOf } from "../files/repositories.ts";
import { checkRoom } from "../files/storage.ts";
import { type Page, send } from "../page.ts";
import type { ComputerRecord } from "../records.ts";
import { openSpaces } from "../spaces.ts";

/** Where people's Macs stay connected: each proves itself with its token, and uploads what its drive holds. */
export function gatewayPages(cloud: Cloud): Page {
  return async ({ method, url, headers, body }, response) => {
    if (!/^\/gateway(\/|$)/.test(url.pathname)) return false;
    const computer = computerOf(cloud, headers.authorization ?? "");
    if (!computer) return send(response, 403, "text/plain", "This computer isn’t known here.");
    computer.lastSeenAt = cloud.now();
    cloud.changed();
    const volumes = openSpaces(cloud, computer.workspaceId, computer.ownerId).map((space) => ({
      name: space.name,
      repository: repositoryOf(cloud, computer.workspaceId, "space", space.id)!,
    }));
    if (method === "GET") {
      const shown = volumes.map((one) => ({ name: one.name, repository: one.repository.id }));
      return send(response, 200, "application/json", JSON.stringify({ volumes: shown }));
    }
    const [name, ...path] = url.pathname.split("/").slice(2).map(decodeURIComponent);
    const repository = volumes.find((one) => one.name === name)?.repository;
    if (!repository) return send(response, 422, "text/plain", "Files belong into a Space.");
    const bytes = await body();
    try {
      checkRoom(cloud, repository, bytes.length);
    } catch {
      return send(response, 507, "text/plain", "The organization’s storage is full.");
    }
    putFile(cloud, repository, path.join("/"), bytes, { personId: computer.ownerId });
    return send(response, 204, "text/plain", "");
  };
}

function computerOf(cloud: Cloud, authorization: string): ComputerRecord | undefined {
  const [, id, token = ""] = /^Bearer ([\w-]+):([\w-]+)$/.exec(authorization) ?? [];
  const digest = tokenDigest(token);
  return cloud.state.computers.find(
    (one) => one.id === id && one.bootstrapDigest === digest && isEnrolled(cloud, one),
  );
}
