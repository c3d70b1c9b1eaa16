import { QueryClientProvider } from "@tanstack/react-query";
import {
  createMemoryHistory,
  createRootRoute,
  createRoute,
  createRouter,
  RouterProvider,
} from "@tanstack/react-router";
import { act, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import {
  OrganizationRole,
  OrganizationService,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { sampleOrganizations } from "~/packages/samples/studio.ts";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { connectPage } from "~/pages/api/testing/engine.ts";
import { clientOf, signIn } from "~/stand-ins/cloud/testing/client.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { InvitePage } from "./invite-page.tsx";

const running = testCloud();

test("an invitation that is withdrawn while somebody reads it shows as gone, and as nothing else", async () => {
  const organizations = clientOf(OrganizationService, running.origin, await signIn(running.origin));
  const [{ id: organizationId }] = sampleOrganizations;
  await organizations.inviteMember({
    organizationId,
    email: "ben@acme.example",
    role: OrganizationRole.MEMBER,
  });
  const { pathname, search } = new URL(running.cloud.state.mails.at(-1)!.link!);
  connectPage(running.origin, "");
  const root = createRootRoute();
  const invite = createRoute({ getParentRoute: () => root, path: "/invite", component: InvitePage });
  // The router matches a path and a query, so the link's origin is left out.
  const history = createMemoryHistory({ initialEntries: [pathname + search] });
  const queries = new AppQueryClient();
  render(
    <QueryClientProvider client={queries}>
      <RouterProvider router={createRouter({ routeTree: root.addChildren([invite]), history }) as never} />
    </QueryClientProvider>,
  );
  // The invitation has to be on screen first, or its absence at the end would prove nothing.
  await screen.findByText("Sign in to join");

  const { id: invitationId } = running.cloud.state.invitations.at(-1)!;
  await organizations.cancelInvitation({ organizationId, invitationId });
  // Makes the page look the invitation up again. A lookup that threw would leave the earlier data
  // in the cache, and the invitation on screen with it.
  await act(() => queries.invalidateQueries());
  await screen.findByText("This invitation is no longer available");
  expect(screen.queryByText("Sign in to join")).toBeNull();
  // Being gone is an answer and no failure, so no error may stand beside it.
  expect(screen.queryByRole("alert")).toBeNull();
});
