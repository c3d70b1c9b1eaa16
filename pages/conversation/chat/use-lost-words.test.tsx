/*
 * Checks what useLostWords does with unsent words once the Space they belong to is gone from the
 * list. The query cache is filled by hand with a session, an organization and two Spaces, and the
 * answers and recordings are put in their stores before the hook runs. Taking one Space out of the
 * list then sets off the move. The order matters: the first expectations show that nothing moves
 * while both Spaces are listed.
 */
import { create } from "@bufbuild/protobuf";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { ReactNode } from "react";
import { expect, test } from "vitest";
import { GetSessionResponseSchema } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ListOrganizationsResponseSchema } from "~/packages/api/gen/zumo/organization/v1/organization_pb.ts";
import { ListSpacesResponseSchema } from "~/packages/api/gen/zumo/space/v1/space_pb.ts";
import { answerDrafts } from "~/pages/agent-work/asks/questions/answer-drafts.ts";
import { organizationsQuery, sessionQuery } from "~/pages/api/queries.ts";
import { chatDraftKey, readDraft, taskDraftKey } from "~/pages/threads/data/drafts.ts";
import { spacesQuery } from "~/pages/threads/data/spaces.ts";
import { untranscribed } from "../composer/dictation/untranscribed.ts";
import { useLostWords } from "./use-lost-words.ts";

/**
 * Three places to write: one's own chat, a chat in the Space kiln, and the task film in that same
 * Space.
 */
const ownChat = chatDraftKey("studio");
const inKiln = chatDraftKey("studio", "kiln");
const onTask = taskDraftKey("studio", "film", "kiln");

test("answers begun in a lost Space join its words, and what was dictated there can be tried again in one's own chat", async () => {
  // Data that never goes stale isn't fetched again on mount, so the hook works from what is set
  // here.
  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity } } });
  const session = { user: { id: "maya" }, activeOrganizationId: "tidewater" };
  cache.setQueryData(sessionQuery.queryKey, create(GetSessionResponseSchema, session));
  const organizations = [{ id: "tidewater", spaces: true }];
  cache.setQueryData(organizationsQuery.queryKey, create(ListOrganizationsResponseSchema, { organizations }));
  // Replaces the whole list, in the pages shape of an infinite query, so a Space that isn't named
  // is gone.
  const setSpaces = (...ids: readonly string[]) => {
    const page = create(ListSpacesResponseSchema, { spaces: ids.map((id) => ({ id })) });
    cache.setQueryData(spacesQuery("studio").queryKey, { pages: [page], pageParams: [""] });
  };
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>{children}</QueryClientProvider>
  );
  setSpaces("kiln", "press");
  const answer = (typed: string, draftKey: string) => ({ typed, picked: [], draftKey });
  // Two answers belong to kiln and one to press, which stays listed throughout and so must keep
  // its answer.
  answerDrafts.change(
    ["light", answer("By the window", inKiln)],
    ["length", answer("Ten seconds", inKiln)],
    ["paper", answer("Matte", chatDraftKey("studio", "press"))],
  );
  const said = (id: string) => ({ recording: { format: "webm", id }, wantsSend: true });
  const failure = { text: { long: "Nobody answers", short: "No answer" } };
  // The first recording has failed already, while the second has no failure yet.
  untranscribed.change([inKiln, { ...said("one"), failure }], [onTask, said("two")]);
  renderHook(() => useLostWords("studio"), { wrapper });
  expect([readDraft(inKiln), untranscribed.get(ownChat)]).toEqual(["", undefined]);

  setSpaces("press");
  // The two answers end up in the draft in the order they were begun, one to a line, and leave the
  // answer store.
  await waitFor(() => expect(readDraft(inKiln)).toBe("By the window\nTen seconds"));
  expect(["light", "length", "paper"].filter((id) => answerDrafts.get(id))).toEqual(["paper"]);
  // To be sent it was said to others.
  expect(untranscribed.get(ownChat)).toEqual({ recording: said("one").recording, failure });
  // The second recording fails while one's own chat still holds the first, so it stays with its
  // task.
  act(() => untranscribed.change([onTask, { ...said("two"), failure }]));
  expect(untranscribed.get(onTask)).toBeDefined();
  // Clearing the first makes room, and the second moves over from the task.
  act(() => untranscribed.change([ownChat, undefined]));
  expect([untranscribed.get(onTask), untranscribed.get(ownChat)?.recording.id]).toEqual([undefined, "two"]);
});
