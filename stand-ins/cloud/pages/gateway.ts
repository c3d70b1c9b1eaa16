/*
 * Lets an enrolled computer list the Spaces of its owner and upload files into them. Every request
 * is first matched to a computer by its token, and what it may reach follows from that computer's
 * workspace and owner. A GET gives the list of volumes; other methods count as uploads whose path
 * names the repository and the file.
 */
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
    // Any recognized request counts as a sign of life, even one that is refused further down.
    computer.lastSeenAt = cloud.now();
    cloud.changed();
    const spaces = openSpaces(cloud, computer.workspaceId, computer.ownerId).map(({ id, name }) => ({
      name,
      repository: repositoryOf(cloud, computer.workspaceId, "space", id)!,
    }));
    if (method === "GET") {
      const volumes = spaces.map(({ name, repository }) => ({ name, repository: repository.id }));
      return send(response, 200, "application/json", JSON.stringify({ volumes }));
    }
    // The path is split before it is decoded: "/gateway/abc/notes/a%20b.txt" gives the repository
    // "abc" and the file "notes/a b.txt".
    const [repositoryId, ...path] = url.pathname.split("/").slice(2).map(decodeURIComponent);
    // The id is looked up only among the Spaces opened for the owner, so any other repository is
    // answered as if it didn't exist.
    const repository = spaces.find((one) => one.repository.id === repositoryId)?.repository;
    if (!repository) return send(response, 422, "text/plain", "Files belong into a Space.");
    const bytes = await body();
    try {
      // The check needs the length, so the body is read first. It reports a lack of room by
      // throwing, and must run before putFile.
      checkRoom(cloud, repository, bytes.length);
    } catch {
      return send(response, 507, "text/plain", "The organization’s storage is full.");
    }
    putFile(cloud, repository, path.join("/"), bytes, { personId: computer.ownerId });
    return send(response, 204, "text/plain", "");
  };
}

function computerOf(cloud: Cloud, authorization: string): ComputerRecord | undefined {
  // A missing or malformed header leaves the id undefined, which matches no computer. The state
  // holds a digest, so the token is hashed before it is compared.
  const [, id, token = ""] = /^Bearer ([\w-]+):([\w-]+)$/.exec(authorization) ?? [];
  const digest = tokenDigest(token);
  return cloud.state.computers.find(
    (one) => one.id === id && one.bootstrapDigest === digest && isEnrolled(cloud, one),
  );
}
