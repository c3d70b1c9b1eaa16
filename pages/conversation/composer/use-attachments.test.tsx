import { QueryClientProvider } from "@tanstack/react-query";
import { act, renderHook, waitFor } from "@testing-library/react";
import type { DetachedWindowAPI } from "happy-dom";
import type { ReactNode } from "react";
import { beforeEach, expect, test } from "vitest";
import { AppQueryClient } from "~/pages/api/query-client.ts";
import { projectBranchQuery } from "~/pages/repositories/branches.ts";
import { deleteEntry } from "~/pages/repositories/delete-entry.ts";
import { moveEntries } from "~/pages/repositories/moves.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { dropUnsavedEdit, putUnsavedEdit, unsavedEditKey } from "~/pages/repositories/unsaved-edits.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { setDraft } from "~/pages/threads/data/drafts.ts";
import { RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { moveAttached } from "~/pages/threads/sending/attached-files.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { useAttachments } from "./use-attachments.ts";

const cloud = testCloud();

beforeEach(() => {
  sessionStorage.clear();
  // The byte store is another origin, which allows the app's pages only.
  const { happyDOM } = window as unknown as { readonly happyDOM: DetachedWindowAPI };
  happyDOM.settings.fetch.disableSameOriginPolicy = true;
});

async function openChat(draftKey: string) {
  const source = await openFiles(cloud.origin);
  const { repository } = source;
  const cache = new AppQueryClient();
  const wrapper = ({ children }: { readonly children: ReactNode }) => (
    <QueryClientProvider client={cache}>
      <RepositoryScope repository={{ state: "known", id: repository.repoId }}>{children}</RepositoryScope>
    </QueryClientProvider>
  );
  const open = () =>
    renderHook(() => useAttachments({ workspaceId: repository.workspaceId, draftKey }), { wrapper });
  return { open, source, cache, repositoryId: repository.repoId, ...open() };
}

const file = (name: string) => new File([name], name, { type: "text/plain" });

test("what didn't arrive is uploaded again, and only that", async () => {
  const { result } = await openChat("retry");
  const paths = () => result.current.references.map(({ path }) => path);
  const idle = () => waitFor(() => expect(result.current.progress).toBe(""));
  act(() => result.current.add([file("a.txt")]));
  await idle();
  const refusal = { code: "invalid_argument", message: "This can’t be attached." };
  cloud.setFaults({ "FileService/CreateAttachment": refusal });
  act(() => result.current.add([file("b.txt"), file("c.txt")]));
  await idle();
  expect(result.current.error?.long).toBe("2 files did not finish uploading. Try again.");
  expect(paths()).toEqual(["Attachments/a.txt"]);
  cloud.setFaults({});
  act(() => result.current.retry?.());
  await idle();
  expect(result.current.error).toBeUndefined();
  expect(paths()).toEqual(["Attachments/a.txt", "Attachments/b.txt", "Attachments/c.txt"]);
});

test("what is added during an upload arrives after it", async () => {
  const { result } = await openChat("joined");
  act(() => result.current.add([file("d.txt")]));
  act(() => result.current.add([file("e.txt")]));
  await waitFor(() => expect(result.current.progress).toBe(""));
  expect(result.current.references.map(({ path }) => path)).toEqual([
    "Attachments/d.txt",
    "Attachments/e.txt",
  ]);
});

test("a message takes along what it was sent with, and the rest is there when the chat opens again", async () => {
  const { result, open, unmount } = await openChat("sent");
  act(() => result.current.attach(["/Shots/", "/plan.md", "/plan.md"]));
  const sent = result.current.references.map(({ path }) => path);
  expect(sent).toEqual(["Shots/", "plan.md"]);
  const { clear } = result.current;
  act(() => result.current.attach(["/late.md"]));
  act(() => result.current.remove("/plan.md"));
  expect(result.current.references).toEqual([{ path: "Shots/" }, { path: "late.md" }]);
  unmount();
  act(() => clear(sent));
  expect(open().result.current.references).toEqual([{ path: "late.md" }]);
});

test("notes stay with their file, and a message waits for their images", async () => {
  const { result, open, source, unmount } = await openChat("notes");
  for (const path of ["/plan.md", "/cup.png"]) await writeTextFile(source, path, "clay");
  act(() => result.current.attach(["/plan.md", "/cup.png"]));
  const refusal = { code: "invalid_argument", message: "This image is broken." };
  cloud.setFaults({ "FileService/CreateAttachment": refusal });
  const picture = new File(["sage"], "sage.png", { type: "image/png" });
  act(() =>
    result.current.annotate("/cup.png", [
      { id: "a", text: "Like this", image: { file: picture, path: "" } },
      { id: "b", text: "Softer", area: { x: 0.1, y: 0.2, width: 0, height: 0 } },
    ]),
  );
  expect(result.current.unsavedAnnotations).toBe(true);
  expect(result.current.progress).toBe("Uploading images for notes…");
  await waitFor(() => expect(result.current.error?.long).toBe("This image is broken."));
  cloud.setFaults({});
  act(() => result.current.retry?.());
  await waitFor(() => expect(result.current.unsavedAnnotations).toBe(false));
  expect(result.current.error).toBeUndefined();
  unmount();

  const again = open().result;
  const [noted, ...others] = again.current.messageAnnotations;
  expect(others).toEqual([]);
  expect(noted?.annotations.map(({ text, imagePath }) => [text, imagePath])).toEqual([
    ["Like this", "Attachments/sage.png"],
    ["Softer", ""],
  ]);
  act(() => again.current.clear(["cup.png"]));
  expect(again.current.messageAnnotations).toEqual([]);
});

test("a message waits for a note's image also when the chat is left and opened again meanwhile", async () => {
  const { result, open, unmount } = await openChat("left");
  act(() => result.current.attach(["/cup.png"]));
  const picture = new File(["clay"], "clay.png", { type: "image/png" });
  act(() => result.current.annotate("/cup.png", [{ id: "c", text: "", image: { file: picture, path: "" } }]));
  unmount();
  const again = open().result;
  expect(again.current.unsavedAnnotations).toBe(true);
  expect(again.current.progress).toBe("Uploading images for notes…");
  await waitFor(() => expect(again.current.unsavedAnnotations).toBe(false));
  const images = again.current.messageAnnotations.flatMap(({ annotations }) => annotations);
  expect(images.map(({ imagePath }) => imagePath)).toEqual(["Attachments/clay.png"]);
});

test("what is attached follows a move with its notes, also while another chat is open", async () => {
  const { result, open, repositoryId, unmount } = await openChat("moved");
  act(() => result.current.attach(["/Docs/plan.md", "/Docs/Shots/", "/Docs.md"]));
  act(() => result.current.annotate("/Docs/plan.md", [{ id: "p", text: "Shorter" }]));
  unmount();
  moveAttached("another", [{ from: "/Docs.md", to: "/Other.md" }]);
  moveAttached(repositoryId, [{ from: "/Docs", to: "/Old/Docs" }]);
  const { references, messageAnnotations } = open().result.current;
  expect(references).toEqual([
    { path: "Old/Docs/plan.md" },
    { path: "Old/Docs/Shots/" },
    { path: "Docs.md" },
  ]);
  expect(messageAnnotations.map(({ path }) => path)).toEqual(["Old/Docs/plan.md"]);
});

test("what is attached follows when somebody else moves it, and holds the message back when they delete it", async () => {
  const { result, source, cache } = await openChat("followed");
  await writeTextFile(source, "/Docs/plan.md", "Three cups");
  act(() => result.current.attach(["/Docs/plan.md"]));
  // The chat reads where its files lie, and what follows them, which loads later, reads that once more.
  const { queryKey } = projectBranchQuery(source.repository);
  await waitFor(() => expect(cache.getQueryState(queryKey)?.dataUpdateCount).toBeGreaterThan(1));
  await moveEntries(source, [{ from: "/Docs", to: "/Old docs" }]);
  await waitFor(() => expect(result.current.references).toEqual([{ path: "Old docs/plan.md" }]));
  await deleteEntry(source, "/Old docs");
  await waitFor(() => expect([...result.current.deleted]).toEqual(["/Old docs/plan.md"]));
  expect(result.current.error?.short).toBe("Remove the deleted plan.md to send.");
  await writeTextFile(source, "/Old docs/plan.md", "Three cups");
  await waitFor(() => expect(result.current.error).toBeUndefined());
});

test("what was typed into an attached file and isn't saved is told of, also within a folder", async () => {
  const { result, repositoryId } = await openChat("typed");
  act(() => result.current.attach(["/Docs.md", "/Docs/"]));
  expect(result.current.unsaved).toBeUndefined();
  const key = unsavedEditKey(repositoryId, "/Docs/plan.md");
  act(() => putUnsavedEdit(key, { text: "Four cups", admissionId: "" }));
  expect(result.current.unsaved?.short).toBe("Docs isn’t saved");
  act(() => dropUnsavedEdit(key));
  expect(result.current.unsaved).toBeUndefined();
});

test("an image stays with its note when it arrives while the person writes the next one", async () => {
  const { result, open, unmount } = await openChat("written");
  act(() => result.current.attach(["/cup.png"]));
  const picture = new File(["moss"], "moss.png", { type: "image/png" });
  act(() => result.current.annotate("/cup.png", [{ id: "m", text: "", image: { file: picture, path: "" } }]));
  const opened = result.current.annotations["/cup.png"]!;
  await waitFor(() => expect(result.current.progress).toBe(""));
  const written = [...opened, { id: "n", text: "Softer" }];
  act(() => result.current.keepNotes("/cup.png", written));
  act(() => result.current.annotate("/cup.png", written));
  expect(result.current.progress).toBe("");
  unmount();
  const [noted] = open().result.current.messageAnnotations;
  expect(noted?.annotations.map(({ imagePath }) => imagePath)).toEqual(["Attachments/moss.png", ""]);
});

test("an image that didn't arrive goes with the note that the person removed while writing", async () => {
  const { result } = await openChat("removed");
  act(() => result.current.attach(["/cup.png"]));
  const [first, second] = ["sage", "clay"].map((id) => {
    const picture = new File([id], `${id}.png`, { type: "image/png" });
    return { id, text: "Like this", image: { file: picture, path: "" } };
  });
  const refusal = { code: "invalid_argument", message: "This image is broken." };
  cloud.setFaults({ "FileService/CreateAttachment": refusal });
  const idle = () => waitFor(() => expect(result.current.progress).toBe(""));
  act(() => result.current.annotate("/cup.png", [first!, second!]));
  await idle();
  act(() => result.current.keepNotes("/cup.png", [second!]));
  act(() => result.current.annotate("/cup.png", [second!]));
  await idle();
  cloud.setFaults({});
  const before = cloud.callsOf("FileService/CreateAttachment");
  act(() => result.current.retry?.());
  await idle();
  expect(result.current.unsavedAnnotations).toBe(false);
  expect(cloud.callsOf("FileService/CreateAttachment") - before).toBe(1);
});

test.each([
  ["[", "{"],
  ['{"a":1}', "[1]"],
  ['[1,null,"/plan.md"]', '{"/plan.md":[null,{"id":1}],"/cup.png":7}'],
])("a chat opens although what it kept is damaged: %s, %s", async (files, notes) => {
  setDraft("damaged.files", files);
  setDraft("damaged.notes", notes);
  const { result } = await openChat("damaged");
  expect(result.current.references).toEqual(files.includes("plan") ? [{ path: "plan.md" }] : []);
  expect(result.current.messageAnnotations).toEqual([]);
});
