import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen, waitFor } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { expect, test, vi } from "vitest";
import { SpaceSchema, UpdateSpaceResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { spaceClient } from "~/pages/api/clients/space.ts";
import { SpaceSettingsDialog } from "./space-settings-dialog.tsx";

const away = { leave: async () => undefined, finalFocus: () => null };

test("what others change while the settings are open is shown, and stays when they are saved", async () => {
  const update = vi.spyOn(spaceClient, "updateSpace").mockResolvedValue(create(UpdateSpaceResponseSchema));
  const queries = new QueryClient({ defaultOptions: { queries: { enabled: false } } });
  const onClose = vi.fn();
  const drawn = (name: string) => (
    <QueryClientProvider client={queries}>
      <SpaceSettingsDialog
        workspaceId="studio"
        space={create(SpaceSchema, { id: "spring", name, purpose: "Product shots" })}
        section="general"
        away={away}
        onClose={onClose}
      />
    </QueryClientProvider>
  );
  const { rerender } = render(drawn("Spring"));
  const purpose = await screen.findByLabelText("What it’s for");
  await userEvent.clear(purpose);
  await userEvent.type(purpose, "The film");
  rerender(drawn("Spring line"));
  expect(screen.getByLabelText<HTMLInputElement>("Name").value).toBe("Spring line");
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  await waitFor(() => expect(onClose).toHaveBeenCalled());
  expect(update.mock.lastCall?.[0]).toEqual({
    workspaceId: "studio",
    spaceId: "spring",
    purpose: "The film",
  });
});

test("what somebody saves stays in its dialog until it has arrived, and tells why it hasn't", async () => {
  let fail: (error: Error) => void = () => undefined;
  vi.spyOn(spaceClient, "updateSpace").mockReturnValue(new Promise((_, reject) => (fail = reject)));
  const onClose = vi.fn();
  render(
    <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { enabled: false } } })}>
      <SpaceSettingsDialog
        workspaceId="studio"
        space={create(SpaceSchema, { id: "spring", name: "Spring" })}
        section="general"
        away={away}
        onClose={onClose}
      />
    </QueryClientProvider>,
  );
  await userEvent.type(await screen.findByLabelText("Name"), " line");
  await userEvent.click(screen.getByRole("button", { name: "Save" }));
  await userEvent.keyboard("{Escape}");
  expect(onClose).not.toHaveBeenCalled();
  fail(new Error("The name is taken."));
  await screen.findByRole("alert");
});
