/*
 * Runs the key rows inside the real reorderable list, in a browser, because focus and the
 * `draggable` state come from the two working together. It opens the editor and the removal
 * through a row's menu, and checks that each keeps the focus and that the open editor stops the
 * dragging of all rows.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import {
  ModelProviderSchema,
  ProviderKeySchema,
} from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ProviderKeyRow } from "./provider-key-row.tsx";
import { ReorderableList } from "./reorderable-list.tsx";

/**
 * Two are needed: a list with a single row isn't draggable at all.
 */
const providers = ["First", "Second"].map((name) =>
  create(ModelProviderSchema, {
    id: name,
    name,
    fields: [{ name: "api_key", label: "API key", secret: true }],
  }),
);

test("what a row's menu opens takes the focus, and its text can be marked", async () => {
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ReorderableList
        label="Your keys"
        admin
        ids={providers.map(({ id }) => id)}
        onMove={() => {}}
        render={(index, handle, hold) => (
          <ProviderKeyRow
            provider={providers[index]!}
            organizationId="o1"
            admin
            enabled
            credential={create(ProviderKeySchema, { provider: providers[index]!.id })}
            handle={handle}
            onOpen={hold}
            onChanged={() => {}}
            focus={false}
            onFocused={() => {}}
          />
        )}
      />
    </QueryClientProvider>,
  );
  const choose = async (provider: string, item: string) => {
    await userEvent.click(screen.getByRole("button", { name: `${provider} key options` }));
    await userEvent.click(await screen.findByRole("menuitem", { name: item }));
  };
  // Read anew at each call, in the order of the rows.
  const isDraggable = () => screen.getAllByRole("listitem").map((row) => row.draggable);
  // Opening and closing the menu alone must not hold the rows; just the editor and the removal do.
  await userEvent.click(screen.getByRole("button", { name: "First key options" }));
  await userEvent.keyboard("{Escape}");
  expect(isDraggable()).toEqual([true, true]);

  await choose("Second", "Replace key");
  const field = await screen.findByLabelText("Second API key");
  await staysFocused(() => field);
  // The editor is open in the second row, yet the first can't be dragged either, since the hold is
  // counted for the whole list.
  expect(isDraggable()).toEqual([false, false]);
  await userEvent.click(screen.getByRole("button", { name: "Cancel" }));
  expect(isDraggable()).toEqual([true, true]);

  await choose("First", "Remove key");
  // The menu item has the same name but another role, so this finds the confirming button.
  await staysFocused(() => screen.getByRole("button", { name: "Remove key" }));
});

/** Gets the keys, and keeps them when the menu has gone, which gives them back a moment later. */
async function staysFocused(element: () => Element): Promise<void> {
  await expect.poll(() => document.activeElement === element()).toBe(true);
  // A poll ends at its first match and would miss a focus that is lost afterwards, hence the fixed
  // wait and the second look.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(document.activeElement).toBe(element());
}
