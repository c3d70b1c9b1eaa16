/*
 * Checks how a sent message is drawn: files and folders as buttons, web addresses as links, and a
 * copy that gives the sent text back. `show` fills the query cache before it renders, so that the
 * mentions find their answers there, and puts the text into a paragraph that has the copy hook.
 * The last test calls the range reader on plain elements, without React.
 */
import "~/pages/ui/styles.css";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { render, screen } from "@testing-library/react";
import { useRef } from "react";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { sessionQuery } from "~/pages/api/queries.ts";
import { RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { textOfRangeWithMentions, useMentionCopy } from "./mention-copy.ts";
import { mentionFileQuery } from "./mention-file.ts";
import { TextWithMentions } from "./text-with-mentions.tsx";

const onOpen = vi.fn<(path: string) => void>();
const onOpenFolder = vi.fn<(path: string) => void>();

function Message({ text }: { readonly text: string }) {
  const box = useRef<HTMLParagraphElement>(null);
  useMentionCopy(box);
  return (
    <p ref={box} className="whitespace-pre-wrap">
      <TextWithMentions text={text} />
    </p>
  );
}

async function show(text: string) {
  const cache = new QueryClient({ defaultOptions: { queries: { staleTime: Infinity, retry: false } } });
  cache.setQueryData(sessionQuery.queryKey, {} as never);
  // Built by the query's own function, so that the chips find these entries; "w" and "r" must
  // match the contexts rendered below.
  const keyOf = (path: string) => mentionFileQuery({ workspaceId: "w", repoId: "r" }, path).queryKey;
  cache.setQueryData(keyOf("shots/sea.txt"), { isFolder: false });
  cache.setQueryData(keyOf("shots"), { isFolder: true });
  // `prefetchQuery` swallows the error but keeps it in the cache, which makes this the file that
  // is gone.
  await cache.prefetchQuery({
    queryKey: keyOf("gone.txt"),
    queryFn: () => Promise.reject(new Error("gone")),
  });
  // Without `retryOnMount: false` the failed query would be asked again as soon as its chip
  // mounts.
  cache.setDefaultOptions({ queries: { staleTime: Infinity, retry: false, retryOnMount: false } });
  const { container } = render(
    <QueryClientProvider client={cache}>
      <MessageFilesContext value={{ workspaceId: "w", onOpen, onOpenFolder }}>
        <RepositoryScope repository={{ state: "known", id: "r" }}>
          <Message text={text} />
        </RepositoryScope>
      </MessageFilesContext>
    </QueryClientProvider>,
  );
  return container.querySelector("p")!;
}

test("files and folders open, and what is gone is only its name", async () => {
  const message = await show("[sea](file:shots/sea.txt) in [shots](file:shots), not [gone](file:gone.txt)");
  await userEvent.click(screen.getByRole("button", { name: "Open sea" }));
  await userEvent.click(screen.getByRole("button", { name: "Open shots" }));
  expect(onOpen.mock.calls.map(([path]) => path)).toEqual(["/shots/sea.txt"]);
  expect(onOpenFolder.mock.calls.map(([path]) => path)).toEqual(["/shots"]);
  expect(message.textContent).toBe("sea in shots, not gone");
});

test("a copied message can be sent again as it was", async () => {
  const text = "See tidewater.com for\n[sea](file:shots/sea.txt) and /[x](skill:x)\n\nBye";
  const message = await show(text);
  document.getSelection()!.selectAllChildren(message);
  // Selection changes are told later, so the copy waits until both mentions are marked as
  // selected.
  await expect.poll(() => message.querySelectorAll("[data-in-selection]").length).toBe(2);
  const clipboardData = new DataTransfer();
  message.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData("text/plain")).toBe(text);
});

test("a copied web address is the address alone", async () => {
  const message = await show("See tidewater.com now");
  document.getSelection()!.selectAllChildren(message);
  expect(document.getSelection()!.toString()).toBe("See tidewater.com now");
});

// The first host has a letter that only looks Latin; the second address starts with a mark that
// turns the reading order around. The titles show the encoded forms, and for the second that the
// host is a.test, after the @.
test.each([
  ["https://bаnk.test", "https://xn--bnk-6cd.test/"],
  ["https://\u202Emoc.knab@a.test", "https://%E2%80%AEmoc.knab@a.test/"],
])("%s tells where it leads", async (text, address) => {
  expect((await show(text)).querySelector("a")?.title).toBe(address);
});

test("a selection over parts that are drawn only near the view has all their text, and none of closed folds", () => {
  const list = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => list.remove());
  const part = `<div style="content-visibility: auto">`;
  list.innerHTML = `${part}One</div>${part}<div inert>Step</div>Two</div>`;
  const range = document.createRange();
  range.selectNodeContents(list);
  // How many line feeds part the blocks doesn't matter here; "Step" stays out because its element
  // is inert.
  expect(textOfRangeWithMentions(range).split(/\n+/)).toEqual(["One", "Two"]);
});
