import type { Client } from "@connectrpc/connect";
import type { SpaceService } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { WordedError } from "~/pages/api/errors.ts";
import { type PickedPerson, recipients } from "./picked-people.ts";

interface SpaceRequest {
  readonly workspaceId: string;
  readonly name: string;
  readonly people: readonly PickedPerson[];
  /** Calls the request off. */
  readonly signal: AbortSignal;
}

const longestMs = 20_000;

/**
 * Makes Spaces. An unchanged form that is sent again after a failure or a cancelled try carries the same key, so
 * that the service answers with the Space it may already have made; after a success the same words make a new one.
 */
export function spaceCreator(
  client: Pick<Client<typeof SpaceService>, "createSpace">,
  timeoutMs = longestMs,
): (request: SpaceRequest) => Promise<string> {
  let last: { readonly fingerprint: string; readonly key: string } | undefined;
  return async ({ workspaceId, name, people, signal }) => {
    const fingerprint = JSON.stringify([workspaceId, name, people.map(({ email }) => email)]);
    if (last?.fingerprint !== fingerprint) last = { fingerprint, key: crypto.randomUUID() };
    const tooLate = AbortSignal.timeout(timeoutMs);
    const request = { workspaceId, name: name.trim(), ...recipients(people), idempotencyKey: last.key };
    try {
      const { space } = await client.createSpace(request, { signal: AbortSignal.any([signal, tooLate]) });
      if (!space) throw new Error("Space was not returned");
      last = undefined;
      return space.id;
    } catch (error) {
      if (tooLate.aborted && !signal.aborted)
        throw new WordedError("Making the Space took too long. Try again.", { cause: error });
      throw error;
    }
  };
}
