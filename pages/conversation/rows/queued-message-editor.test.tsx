import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setDraft, useDraft } from "~/pages/threads/data/drafts.ts";
import {
  DraftKeyContext,
  QueuedChangeContext,
  type SubmissionChange,
} from "~/pages/threads/sending/contexts.ts";
import { keepUnsent, parseRewrites, readUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import { QueuedMessageEditor } from "./queued-message-editor.tsx";

const change = vi.fn<(id: string, change: SubmissionChange) => void>();
const text = "Make a poster";

beforeEach(() => change.mockClear());
afterEach(() => {
  cleanup();
  setDraft("chat.rewrites", "");
});

function Message() {
  const rewrite = parseRewrites(useDraft("chat.rewrites")[0])["sent"];
  return rewrite && <QueuedMessageEditor id="held" requestId="sent" text={text} rewrite={rewrite} />;
}

test.each([
  // It stays until the service has it.
  ["saved", "Save edit", "Make two posters", [["held", { text: "Make two posters" }]], ["Make two posters"]],
  ["saved without a change", "Save edit", text, [], []],
  ["called off", "Cancel edit", "Make two posters", [], []],
])("an edit that is %s ends there", (_, button, typed, changes, kept) => {
  keepUnsent("chat", { type: "rewrite", requestId: "sent", rewrite: { text: "Make", from: text } });
  render(
    <QueuedChangeContext value={change}>
      <DraftKeyContext value="chat">
        <Message />
      </DraftKeyContext>
    </QueuedChangeContext>,
  );
  fireEvent.change(screen.getByLabelText("Edit queued message"), { target: { value: typed } });
  fireEvent.click(screen.getByLabelText(button));
  expect(change.mock.calls).toEqual(changes);
  expect(Object.values(readUnsent("chat").rewrites).map((one) => one.text)).toEqual(kept);
});
