/*
 * Checks how the Space creator uses idempotency keys and its time limit, with small fake clients
 * in place of the service. One test collects the keys of successive calls; the other lets a call
 * hang until its signal aborts.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import { CreateSpaceResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { errorMessage } from "~/pages/api/errors.ts";
import { spaceCreator } from "./create-space.ts";

const form = { workspaceId: "studio", name: "Recipes ", people: [{ email: "guest@else.example" }] };
const { signal } = new AbortController();
const made = () => Promise.resolve(create(CreateSpaceResponseSchema, { space: { id: "new" } }));

test("a try that failed is repeated, and a Space that was made is not given twice", async () => {
  const keys: (string | undefined)[] = [];
  let answer = () => Promise.reject(new Error("No connection."));
  const createSpace = spaceCreator({
    createSpace(request) {
      keys.push(request.idempotencyKey);
      return answer();
    },
  });
  await expect(createSpace({ ...form, signal })).rejects.toThrow("No connection.");
  // The first answer is typed as a promise that only rejects, so the successful one needs the
  // cast.
  answer = made as never;
  await expect(createSpace({ ...form, signal })).resolves.toBe("new");
  await createSpace({ ...form, signal });
  await createSpace({ ...form, name: "Posters", signal });
  expect(keys[1]).toBe(keys[0]);
  // Four calls give three keys: the failed try and its repeat share one, the same form after a
  // success gets a second, and "Posters" a third.
  expect(new Set(keys).size).toBe(3);
});

test("the service’s silence has an end, and people read of it", async () => {
  const createSpace = spaceCreator(
    {
      createSpace: (_request, options) =>
        new Promise((_, reject) => {
          // Settles on abort alone, so the 5 ms limit passed below is what ends the call.
          options?.signal?.addEventListener("abort", () => reject(new Error("aborted")));
        }),
    },
    5,
  );
  const failure = await createSpace({ ...form, signal }).catch(errorMessage);
  expect(failure).toBe("Making the Space took too long. Try again.");
});
