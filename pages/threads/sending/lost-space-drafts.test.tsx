import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { cleanup, render, renderHook, screen, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { afterEach, expect, test, vi } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ListOrganizationsResponseSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { SpaceSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
// Loaded by what is tested, which doesn’t wait for it: no test may end before it is there.
import "~/pages/repositories/lost-edits.ts";
import { toast, Toaster } from "~/pages/ui/toast.tsx";
import { chatDraftKey, readDraft, setDraft, taskDraftKey } from "../data/drafts.ts";
import { keepUnsent, readUnsent, tellReturn } from "./kept-unsent.ts";
import { noteLeaving, useLostSpaceDrafts } from "./lost-space-drafts.ts";

const ownChat = chatDraftKey("studio");
const inKiln = chatDraftKey("studio", "kiln");
const gone = { list: [], pending: false, failed: false, retry: () => undefined, retrying: false };
const member = { ...gone, list: [create(SpaceSchema, { id: "kiln", name: "Kiln & Co" })] };
afterEach(() => {
  vi.restoreAllMocks();
  cleanup();
  for (const key of [ownChat, inKiln]) setDraft(key, "");
});

function follow(spaces: boolean) {
  const cache = new QueryClient();
  const session = { user: { id: "maya" }, activeOrganizationId: "tidewater" };
  cache.setQueryData(sessionQuery.queryKey, create(GetSessionResponseSchema, session));
  const organizations = [{ id: "tidewater", spaces }];
  cache.setQueryData(organizationsQuery.queryKey, create(ListOrganizationsResponseSchema, { organizations }));
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  return renderHook(({ workspaceId, list }) => useLostSpaceDrafts(workspaceId, list), {
    wrapper,
    initialProps: { workspaceId: "studio", list: member },
  });
}

test("what was written in a Space moves only when the person is known to be out of it", () => {
  setDraft(inKiln, "The cups face the window");
  const { rerender } = follow(true);
  rerender({ workspaceId: "studio", list: { ...gone, pending: true } });
  rerender({ workspaceId: "studio", list: { ...gone, failed: true } });
  rerender({ workspaceId: "press", list: gone });
  rerender({ workspaceId: "studio", list: member });
  expect([readDraft(inKiln), readDraft(ownChat)]).toEqual(["The cups face the window", ""]);

  rerender({ workspaceId: "studio", list: gone });
  expect([readDraft(inKiln), readDraft(ownChat)]).toEqual(["", "The cups face the window"]);
  // A message that was on its way there has failed.
  setDraft(inKiln, "Thank you");
  expect([readDraft(inKiln), readDraft(ownChat)]).toEqual(["", "Thank you\nThe cups face the window"]);
});

test("a message that failed there is told of where its words are", async () => {
  render(<Toaster />);
  const { rerender } = follow(true);
  const none = { quotes: [], attachments: [], annotations: [], notes: {}, taskId: "" };
  const message = {
    ...none,
    requestId: "1",
    text: "Hello",
    typed: "Hello",
    queue: false,
    viewing: undefined,
  };
  keepUnsent(inKiln, { type: "giveBack", message });
  tellReturn(inKiln, "1", new Error("gone"));
  expect(readUnsent(inKiln).hasReturned).toBe(true);
  rerender({ workspaceId: "studio", list: gone });
  await screen.findAllByText("What you were writing there is in your own chat now");
  expect(readUnsent(inKiln).hasReturned).toBe(false);
  expect(readDraft(ownChat)).toBe("Hello");
});

test("who is added again isn’t told any more that they are out", async () => {
  render(<Toaster />);
  setDraft(inKiln, "The cups face the window");
  const { rerender } = follow(true);
  rerender({ workspaceId: "studio", list: gone });
  await screen.findAllByText("You’re no longer in Kiln & Co");
  rerender({ workspaceId: "studio", list: member });
  await waitFor(() => expect(screen.queryAllByText("You’re no longer in Kiln & Co")).toEqual([]));
});

test("the notice that somebody is out goes once the words were sent or deleted, quotations too", () => {
  const close = vi.spyOn(toast, "close");
  keepUnsent(inKiln, { type: "putBefore", text: "The cups", quotes: ["Bare wood"] });
  follow(true).rerender({ workspaceId: "studio", list: gone });
  setDraft(ownChat, "The cups and the bowls");
  setDraft(ownChat, "");
  expect(close).not.toHaveBeenCalled();
  keepUnsent(ownChat, { type: "write", quotes: [] });
  expect(close).toHaveBeenCalledOnce();
});

test("who leaves a Space themselves only hears where their words are", async () => {
  render(<Toaster />);
  setDraft(inKiln, "The cups face the window");
  const { rerender } = follow(true);
  noteLeaving(member.list[0]!);
  rerender({ workspaceId: "studio", list: gone });
  await screen.findAllByText("What you were writing there is in your own chat now");
  expect(screen.queryAllByText("You’re no longer in Kiln & Co")).toEqual([]);
});

test("quoted words move along, also alone", () => {
  keepUnsent(inKiln, { type: "write", quotes: ["Bare wood photographs warmer"] });
  follow(true).rerender({ workspaceId: "studio", list: gone });
  expect([inKiln, ownChat].map((key) => readUnsent(key).quotes)).toEqual([
    [],
    ["Bare wood photographs warmer"],
  ]);
  keepUnsent(ownChat, { type: "write", quotes: [] });
});

test("what was written on the page of a Space's task moves along, under the same notice", async () => {
  render(<Toaster />);
  const onTask = taskDraftKey("studio", "film", "kiln");
  setDraft(inKiln, "The cups");
  keepUnsent(onTask, { type: "putBefore", text: "Slower cuts", quotes: ["96 frames"] });
  follow(true).rerender({ workspaceId: "studio", list: gone });
  expect(readUnsent(ownChat)).toMatchObject({ text: "The cups\nSlower cuts", quotes: ["96 frames"] });
  expect(readUnsent(onTask)).toMatchObject({ text: "", quotes: [] });
  expect(await screen.findAllByText("You’re no longer in Kiln & Co")).toHaveLength(1);
  keepUnsent(ownChat, { type: "write", quotes: [] });
});

test("an organization that has no Spaces for now takes nothing out of them", () => {
  setDraft(inKiln, "The cups face the window");
  follow(false).rerender({ workspaceId: "studio", list: gone });
  expect([readDraft(inKiln), readDraft(ownChat)]).toEqual(["The cups face the window", ""]);
});
