/*
 * Checks where a failed approval choice is reported: inside the section while it is on the page,
 * and as a toast once it has gone. The mocked updateProfile leaves its promise open until the test
 * calls fail, so the test decides whether the section is still there when the error arrives.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { OrganizationSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { organizationClient } from "~/pages/api/clients/organization.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { ApprovalsSection } from "./approvals-section.tsx";

test("a choice that fails is told in its section, and to whoever has left that", async () => {
  const organization = create(OrganizationSchema, { id: "acme" });
  // Does nothing until the mock is called; each call then puts the reject of its own promise here.
  let fail: () => void = () => undefined;
  vi.spyOn(organizationClient, "updateProfile").mockImplementation(
    () => new Promise((_, reject) => (fail = () => reject(new Error("busy")))),
  );
  const cache = new QueryClient();
  const page = (isOpen: boolean) => (
    <QueryClientProvider client={cache}>
      {isOpen && <ApprovalsSection organization={organization} />}
      <Toaster />
    </QueryClientProvider>
  );
  const { rerender } = render(page(true));
  const choose = async (name: string) => {
    fail = () => undefined;
    await userEvent.click(screen.getByRole("button", { name }));
    // Makes sure the save is under way before the caller lets it fail.
    await screen.findByText("Saving…");
  };
  await choose("Manual");
  fail();
  await screen.findByText(/^That didn’t change: /);
  expect(screen.queryByText("Approvals didn’t change")).toBeNull();

  await choose("Manual");
  // Takes away the section alone. The Toaster stays mounted, so there is still a place for the
  // late failure to appear.
  rerender(page(false));
  fail();
  await screen.findAllByText("Approvals didn’t change");
});
