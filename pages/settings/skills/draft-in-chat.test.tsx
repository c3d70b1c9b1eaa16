/*
 * Checks how texts reach the drafts of chats: by trying a skill, which also navigates, and by
 * handing a draft over from one key to another. Both tests read drafts through the same hook as
 * the composer would, and use different keys, so neither sees the other's text.
 */
import { createMemoryHistory, createRootRoute, createRouter, RouterProvider } from "@tanstack/react-router";
import { act, render, renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { setDraft, useDraft } from "~/pages/threads/data/drafts.ts";
import { useDraftInChat } from "./draft-in-chat.ts";

test("trying a skill keeps what was being written, and opens the chat it goes to", async () => {
  let draftInChat: ReturnType<typeof useDraftInChat>;
  // The hook needs a router around it, so a component of the root route calls it and passes the
  // action out.
  function Skills() {
    draftInChat = useDraftInChat("w");
    return null;
  }
  const router = createRouter({
    routeTree: createRootRoute({ component: Skills }),
    history: createMemoryHistory({ initialEntries: ["/settings/skills"] }),
  });
  await act(async () => render(<RouterProvider router={router} />));
  const main = renderHook(() => useDraft("w.chat"));
  const space = renderHook(() => useDraft("w.space.s1"));

  act(() => setDraft("w.chat", "Dear team,"));
  await act(async () => draftInChat("/tidy "));
  // The repeated call must change nothing: the draft already ends with the mention, so it is
  // expected once, after a blank line.
  await act(async () => draftInChat("/tidy "));
  expect(main.result.current[0]).toBe("Dear team,\n\n/tidy ");
  expect(router.state.location.href).toBe("/");

  // A draft of nothing but spaces counts as empty, so the mention replaces it and no blank line
  // comes before it.
  act(() => setDraft("w.space.s1", "  "));
  await act(async () => draftInChat("/tidy ", { kind: "space", key: "s1" }));
  expect(space.result.current[0]).toBe("/tidy ");
  expect(router.state.location.search).toEqual({ space: "s1" });
});

test("a draft begun before the chat was known moves into it once", () => {
  act(() => {
    setDraft("home.guest", "Later");
    setDraft("w2.chat", "Earlier");
  });
  const { result, rerender } = renderHook(() => useDraft("w2.chat", "home.guest"));
  // Renders again to show that the text isn't moved a second time.
  rerender();
  expect(result.current[0]).toBe("Earlier\nLater");
  // The move empties the draft it came from; otherwise the next chat to open would receive the
  // text as well.
  expect(renderHook(() => useDraft("home.guest")).result.current[0]).toBe("");
  expect(window.sessionStorage.getItem("zumo.draft.w2.chat")).toBe("Earlier\nLater");
});
