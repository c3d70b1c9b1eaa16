/*
 * Renders the size list on a stubbed client and turns the same size off twice, refused the first
 * time and accepted the second. Both stubs work on one map, so a list fetched after the accepted
 * change shows it. In between, the test follows the lock and the checked state of the two ordinary
 * sizes.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { fireEvent, render, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import {
  ListComputersResponseSchema,
  SetComputerClassEnabledResponseSchema,
} from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import {
  ListOrganizationsResponseSchema,
  OrganizationRole,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { computerClient } from "~/pages/api/clients/computer.ts";
import { organizationsQuery } from "~/pages/api/queries.ts";
import { ComputerSizeList } from "./computer-size-list.tsx";
import { useComputers } from "./use-computers.ts";

const sizeSwitch = (name: string) => screen.findByRole("switch", { name: `${name} for tasks` });
/**
 * The lock is read from the ARIA attribute, not from the native disabled property.
 */
const isLocked = (element: HTMLElement) => element.getAttribute("aria-disabled") === "true";

test("one ordinary size always stays on, and a refused change goes back", async () => {
  // All three are on, but a GPU size doesn't count as ordinary: with Small off, Large is the last
  // one.
  const enabled = new Map([
    ["Small", true],
    ["Large", true],
    ["GPU", true],
  ]);
  // Reads the map anew at each call, so that a refetch sees what the other stub has changed.
  vi.spyOn(computerClient, "listComputers").mockImplementation(async () => {
    const classes = [...enabled].map(([id, isOn]) => ({
      id,
      sizeName: id,
      gpu: id === "GPU",
      available: true,
      enabled: isOn,
    }));
    return create(ListComputersResponseSchema, { classes });
  });
  // The single rejection is used up by the first click; later calls reach the implementation that
  // changes the map.
  const change = vi
    .spyOn(computerClient, "setComputerClassEnabled")
    .mockRejectedValueOnce(new ConnectError("A task is using this size.", Code.FailedPrecondition))
    .mockImplementation(async ({ classId = "", enabled: isOn = false }) => {
      enabled.set(classId, isOn);
      return create(SetComputerClassEnabledResponseSchema);
    });
  // Under this default, data doesn't go stale by age, while an invalidation still fetches the
  // computers again.
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const organizations = [{ id: "acme", role: OrganizationRole.ADMIN }];
  queries.setQueryData(
    organizationsQuery.queryKey,
    create(ListOrganizationsResponseSchema, { organizations }),
  );
  // Reads the classes from the live query, so that the refetch after a change comes back to the
  // list as new props.
  const Sizes = () => (
    <ComputerSizeList organizationId="acme" classes={useComputers("acme").data?.pages[0]?.classes ?? []} />
  );
  render(<Sizes />, {
    wrapper: ({ children }) => <QueryClientProvider client={queries}>{children}</QueryClientProvider>,
  });

  const [small, large] = [await sizeSwitch("Small"), await sizeSwitch("Large")];
  expect([small, large].map(isLocked)).toEqual([false, false]);
  fireEvent.click(small);
  // The pending choice already counts Small as off, so Large locks before any list says so.
  await waitFor(() => expect(isLocked(large)).toBe(true));
  await screen.findByText("A task is using this size.");
  // The error appears before the refetch is over, and the switches unlock only after it, so this
  // has to wait as well.
  await waitFor(() => expect([small, large].map(isLocked)).toEqual([false, false]));
  expect(small.getAttribute("aria-checked")).toBe("true");

  fireEvent.click(small);
  // Without waiting for the call, the next check could pass on the state from before the click.
  await waitFor(() => expect(change).toHaveBeenCalledTimes(2));
  await waitFor(() => expect(isLocked(small)).toBe(false));
  expect(small.getAttribute("aria-checked")).toBe("false");
  expect(isLocked(large)).toBe(true);
});
