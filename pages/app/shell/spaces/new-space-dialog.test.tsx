/*
 * Plays through the New Space dialog as a person would: typing, submitting, cancelling and being
 * led away while the request or the refresh after it is still running. A shared helper seeds the
 * query cache, replaces the service call and lets a test open or close the dialog from outside.
 * Promises that a test settles by hand, or never, hold the dialog at the step under test.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { CreateSpaceResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { ListPeopleResponseSchema } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { sessionQuery } from "~/pages/api/queries.ts";
import { peopleQuery } from "~/pages/base/people.ts";
import { Toaster } from "~/pages/ui/toast.tsx";
import { NewSpaceDialog } from "./new-space-dialog.tsx";

/**
 * Renders the dialog for an organization admin, so the picker is labelled "Invite people" and
 * accepts outside addresses.
 */
function openDialog() {
  // Data that never goes stale keeps the seeded session and people from being fetched again on
  // mount.
  const queries = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  queries.setQueryData(sessionQuery.queryKey, create(GetSessionResponseSchema, { user: { id: "maya" } }));
  queries.setQueryData(
    peopleQuery("studio").queryKey,
    create(ListPeopleResponseSchema, {
      people: [{ userId: "maya", email: "maya@acme.com", organizationAdmin: true }],
    }),
  );
  // Succeeds by default with the id "spring"; a test that needs a failure overrides a single call.
  const make = vi
    .spyOn(spaceClient, "createSpace")
    .mockResolvedValue(create(CreateSpaceResponseSchema, { space: { id: "spring" } }));
  const onCreated = vi.fn();
  // Refers to the rerender function that is assigned further down. That works because the callback
  // runs after the first render, when the assignment has been made.
  const drawn = (open: boolean) => (
    <QueryClientProvider client={queries}>
      <NewSpaceDialog
        workspaceId="studio"
        open={open}
        onOpenChange={(next) => rerender(drawn(next))}
        onCreated={onCreated}
      />
    </QueryClientProvider>
  );
  const { rerender } = render(drawn(true));
  // Changing the open prop through show closes the dialog without its cancel path, the way a
  // followed link does.
  return { queries, make, onCreated, show: (open: boolean) => rerender(drawn(open)) };
}

test("an address that was typed and not picked is invited all the same", async () => {
  const { make, onCreated } = openDialog();
  await userEvent.type(await screen.findByLabelText("Name"), "Spring");
  await userEvent.type(screen.getByLabelText("Invite people"), "Ann@acme.com");
  expect(screen.getByText(/join your organization.*spend its credits/)).not.toBeNull();
  // While the list is open, everything around it is hidden from assistive technology.
  await userEvent.click(screen.getByRole("button", { name: "Create Space", hidden: true }));
  await waitFor(() => expect(onCreated).toHaveBeenCalledWith("spring"));
  // The address was typed with a capital A and is sent in lower case, because the picker offers
  // the normalized query rather than the raw text.
  expect(make.mock.lastCall?.[0]).toMatchObject({ name: "Spring", emails: ["ann@acme.com"] });
});

test("a name that is half typed holds the Space back until it is chosen or gone", async () => {
  const { make, onCreated } = openDialog();
  await userEvent.type(await screen.findByLabelText("Name"), "Spring");
  const people = screen.getByLabelText("Invite people");
  await userEvent.type(people, "Ann");
  const submit = screen.getByRole("button", { name: "Create Space", hidden: true });
  await userEvent.click(submit);
  // The dialog's own message appears and no request goes out. Once the field is cleared, the same
  // button creates the Space.
  expect((await screen.findByText(/^“Ann” isn’t added yet/)).textContent).toContain("clear the field");
  expect(make).not.toHaveBeenCalled();
  await userEvent.clear(people);
  await userEvent.click(submit);
  await waitFor(() => expect(onCreated).toHaveBeenCalledWith("spring"));
});

test("who cancels once the Space is there finds an empty form, not one that makes a second", async () => {
  const { queries, make, show } = openDialog();
  // A refresh that never settles keeps the dialog between "the Space exists" and "the dialog
  // closes", which is where Cancel has to empty the form.
  const refresh = vi.spyOn(queries, "invalidateQueries").mockReturnValue(new Promise(() => {}));
  await userEvent.type(await screen.findByLabelText("Name"), "Spring{Enter}");
  // The refresh begins after the service has answered, so from here on the Space counts as made.
  await waitFor(() => expect(refresh).toHaveBeenCalled());
  await userEvent.click(screen.getByRole("button", { name: "Cancel" }));
  show(true);
  expect((await screen.findByLabelText<HTMLInputElement>("Name")).value).toBe("");
  expect(make).toHaveBeenCalledOnce();
});

test("whoever is led away while the Space is made stays there, and hears when that fails", async () => {
  render(<Toaster />);
  const { queries, make, onCreated, show } = openDialog();
  // A placeholder until the promise's executor, which runs at once, stores the real reject
  // function.
  let fail: (error: Error) => void = () => {};
  make.mockReturnValueOnce(new Promise((_, reject) => (fail = reject)));
  await userEvent.type(await screen.findByLabelText("Name"), "Spring{Enter}");
  // Closes from outside while the request is pending, so the request isn't aborted and its failure
  // must reach the person as a toast.
  show(false);
  fail(new Error("No."));
  await screen.findAllByText("The Space wasn’t created");

  let goOn = () => {};
  vi.spyOn(queries, "invalidateQueries").mockReturnValue(new Promise((resolve) => (goOn = resolve)));
  show(true);
  // Enter alone is enough, since the failed try left "Spring" in the field.
  await userEvent.type(await screen.findByLabelText("Name"), "{Enter}");
  await waitFor(() => expect(make).toHaveBeenCalledTimes(2));
  // This time the dialog is closed during the refresh. When that finishes, the form is emptied,
  // but nobody is led to the new Space.
  show(false);
  await act(async () => goOn());
  show(true);
  expect((await screen.findByLabelText<HTMLInputElement>("Name")).value).toBe("");
  expect(onCreated).not.toHaveBeenCalled();
});
