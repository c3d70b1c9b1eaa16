import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test, vi } from "vitest";
import { ListFeaturesResponseSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { featureFlagsQuery, useFeatureFlag } from "./feature-flags.ts";

test("a refused change goes back to what the service confirmed last, not to the click before", async () => {
  const cache = new QueryClient();
  const { queryKey } = featureFlagsQuery("tidewater");
  cache.setQueryData(queryKey, create(ListFeaturesResponseSchema, { features: [{ name: "spaces" }] }));
  const isOn = () => cache.getQueryData(queryKey)?.features[0]?.enabled;
  const answers: ((error?: Error) => void)[] = [];
  const setFeature = vi
    .spyOn(organizationClient, "setFeature")
    .mockImplementation(
      () =>
        new Promise((resolve, reject) =>
          answers.push((error) => (error ? reject(error) : resolve({} as never))),
        ),
    );
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  const { result } = renderHook(() => useFeatureFlag("tidewater", "spaces"), { wrapper });

  act(() => result.current.set(true));
  await waitFor(() => expect(answers).toHaveLength(1));
  act(() => result.current.set(false));
  expect(setFeature).toHaveBeenCalledTimes(1);
  answers[0]!();
  await waitFor(() => expect(answers).toHaveLength(2));
  expect(isOn()).toBe(false);
  answers[1]!(new Error("No."));
  await waitFor(() => expect(isOn()).toBe(true));
});
