import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import {
  CreateApiKeyResponseSchema,
  GrantKind,
  ListApiGrantsResponseSchema,
  RevokeApiGrantResponseSchema,
} from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { authClient } from "~/pages/api/clients/auth.ts";
import { useKeyCreation } from "./use-key-creation.ts";

test("a key whose answer got lost is made once, found, and revoked before another one", async () => {
  let keys = ["old"];
  vi.spyOn(authClient, "listApiGrants").mockImplementation(async () =>
    create(ListApiGrantsResponseSchema, {
      grants: keys.map((id) => ({ id, kind: GrantKind.KEY, name: "Render server" })),
    }),
  );
  const make = vi.spyOn(authClient, "createApiKey").mockImplementationOnce(async () => {
    keys = ["unseen", ...keys];
    throw new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError());
  });
  vi.spyOn(authClient, "revokeApiGrant").mockImplementation(async ({ grantId }) => {
    keys = keys.filter((id) => id !== grantId);
    return create(RevokeApiGrantResponseSchema);
  });
  const cache = new QueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useKeyCreation("acme"), { wrapper });
  await waitFor(() => expect(cache.isFetching()).toBe(0));

  const press = () => act(() => result.current.creation.mutateAsync("Render server").catch(() => undefined));
  await press();
  await press();
  expect(make).toHaveBeenCalledTimes(1);
  await waitFor(() => expect(result.current.unseen?.id).toBe("unseen"));

  await act(() => result.current.revocation.mutateAsync(result.current.unseen!));
  expect(keys).toEqual(["old"]);
  expect(result.current.unseen).toBeUndefined();
  make.mockResolvedValue(create(CreateApiKeyResponseSchema, { key: "zumo_1" }));
  await press();
  await waitFor(() => expect(result.current.creation.data?.key).toBe("zumo_1"));
});
