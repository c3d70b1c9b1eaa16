/*
 * Follows one added and one removed host through the AddedHosts component, with the client's three
 * grant calls replaced by local ones. The listing answers at once from a variable, while adding
 * and revoking hang until the test calls settle. That gives the test time to look at the page, or
 * to close it, while a request is under way.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import {
  AddNetworkGrantResponseSchema,
  ListNetworkGrantsResponseSchema,
  RevokeNetworkGrantResponseSchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { AddedHosts } from "./added-hosts.tsx";

test("hosts show as they were pressed, also after a look elsewhere, until the service has answered", async () => {
  // Plays the service's list; each listing reads its current value.
  let hosts = ["old.example"];
  let settle: (error?: Error) => void = () => undefined;
  const answered = () =>
    new Promise<void>((resolve, reject) => {
      // Replaced with each request, so settle answers the latest one.
      settle = (error) => (error ? reject(error) : resolve());
    });
  vi.spyOn(organizationClient, "listNetworkGrants").mockImplementation(async () =>
    create(ListNetworkGrantsResponseSchema, { grants: hosts.map((host) => ({ id: host, host })) }),
  );
  vi.spyOn(organizationClient, "addNetworkGrant").mockImplementation(async ({ host = "" }) => {
    // The wait comes before the list is changed. A failed request throws here and leaves hosts as
    // it was.
    await answered();
    hosts = [...hosts, host];
    return create(AddNetworkGrantResponseSchema);
  });
  // Leaves hosts alone, since the one removal in this test ends in failure.
  vi.spyOn(organizationClient, "revokeNetworkGrant").mockImplementation(async () => {
    await answered();
    return create(RevokeNetworkGrantResponseSchema);
  });
  // One cache serves all renders, so what is pending can outlast the component.
  const cache = new QueryClient();
  // The Toaster stays mounted when the hosts are closed, so a failure that comes later still has a
  // place to appear.
  const page = (isOpen: boolean) => (
    <QueryClientProvider client={cache}>
      {isOpen && <AddedHosts organizationId="acme" />}
      <Toaster />
    </QueryClientProvider>
  );
  const { rerender } = render(page(true));
  const remove = () =>
    screen.findByRole<HTMLButtonElement>("button", { name: "Remove access to old.example" });
  const field = () => screen.getByRole<HTMLInputElement>("textbox", { name: "Host to add for everyone" });
  // Waits for the first listing before anything is typed.
  await remove();

  await userEvent.type(field(), "https://new.example/path{Enter}");
  await screen.findByText("Across the organization, adding…");
  settle(new Error("busy"));
  await screen.findByText(/^new\.example wasn’t added: /);
  // The field gets the bare host back, without the scheme and path that were typed, so Enter alone
  // is enough to try again.
  expect(field().value).toBe("new.example");
  await userEvent.type(field(), "{Enter}");
  await screen.findByText("Across the organization, adding…");
  settle();
  await waitFor(() => expect(screen.queryByText("Across the organization, adding…")).toBeNull());

  await userEvent.click(await remove());
  // Closing and opening the page mounts the component afresh while the removal is unanswered. The
  // listing still returns old.example, so its absence below shows that the pending removal is
  // applied on top.
  rerender(page(false));
  rerender(page(true));
  await screen.findByText("new.example");
  expect(screen.queryByText("old.example")).toBeNull();
  // Closed before the answer, so the failure has to be told outside the list.
  rerender(page(false));
  settle(new Error("busy"));
  await screen.findAllByText("old.example wasn’t removed");
});
