/*
 * Checks how long the app waits before it reads the session again, and how names become slugs. The
 * session cases pass through `interval`, which fills up a partial query state for
 * `sessionRefetchInterval`. That function remembers the error count of the last success between
 * calls, so the order of the expectations matters.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import type { QueryState } from "@tanstack/react-query";
import { expect, test } from "vitest";
import {
  GetSessionResponseSchema,
  type GetSessionResponse,
} from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { sessionRefetchInterval } from "./queries.ts";
import { slugify, trimTrailingHyphens } from "./slug.ts";

const ordinaryMs = 2_700_000;
const signedIn = create(GetSessionResponseSchema, { user: { id: "ada" } });
const restricted = create(GetSessionResponseSchema, { restricted: true });
const broken = new ConnectError("broken", Code.Unavailable);

test("asks for the session again sooner, the less is known of it", () => {
  const failed = (failures: number, error: Error = broken, data: GetSessionResponse | undefined = signedIn) =>
    interval({ status: "error", errorUpdateCount: 7 + failures, error, data });

  // Sets the mark at 7 errors, from which `failed` counts on.
  expect(interval({ status: "success", data: signedIn, errorUpdateCount: 7 })).toBe(ordinaryMs);
  expect(interval({ status: "success", data: restricted, errorUpdateCount: 7 })).toBe(60_000);
  // The time 5000 gives the smallest spread, 0.8: 5 s becomes 4 s, 10 s becomes 8 s, and the fifth
  // failure's 80 s is capped at 60 s before it shrinks to 48 s.
  expect([failed(1), failed(2), failed(5)]).toEqual([4000, 8000, 48_000]);
  expect(failed(1, new ConnectError("later", Code.Unavailable, { "retry-after": "30" }))).toBe(30_000);
  expect(failed(1, new ConnectError("no", Code.PermissionDenied))).toBe(ordinaryMs);
  expect(interval({ status: "error", errorUpdateCount: 8, error: broken })).toBe(ordinaryMs);
});

test.each([
  [" Élodie & Søn's Studio ", "elodie-s-n-s-studio-"],
  ["ﬁlm 3D", "film-3d"],
  ["a".repeat(60), "a".repeat(48)],
])("the handle of “%s”", (name, slug) => {
  expect(slugify(name)).toBe(slug);
  expect(trimTrailingHyphens(slug)).not.toMatch(/-$/);
});

function interval(state: Partial<QueryState<GetSessionResponse>>): number {
  return sessionRefetchInterval({ errorUpdatedAt: 5000, ...state } as QueryState<GetSessionResponse>);
}
