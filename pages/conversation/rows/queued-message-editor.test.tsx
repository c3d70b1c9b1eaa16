import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setDraft } from "~/pages/threads/data/drafts.ts";
import {
  DraftKeyContext,
  QueuedChangeContext,
  type SubmissionChange,
} from "~/pages/threads/sending/contexts.ts";
import { readUnsent } from "~/pages/threads/sending/kept-unsent.ts";
import { QueuedMessageEditor } from "./queued-message-editor.tsx";

const change = vi.fn<(id: string, change: SubmissionChange) => void>();

beforeEach(() => change.mockClear());
afterEach(() => {
  cleanup();
  for (const part of ["", ".rewrites"]) setDraft(`chat${part}`, "");
});

function open() {
  const view = render(
    <QueuedChangeContext value={change}>
      <DraftKeyContext value="chat">
        <QueuedMessageEditor id="held" text="Make a poster" onDone={() => view.unmount()} />
      </DraftKeyContext>
    </QueuedChangeContext>,
  );
  return view;
}

function edit(text: string) {
  const view = open();
  fireEvent.change(screen.getByLabelText("Edit queued message"), { target: { value: text } });
  return view;
}

test("an edit whose message is read meanwhile goes into the composer", () => {
  edit("Make two posters").unmount();
  expect(readUnsent("chat")).toMatchObject({ text: "Make two posters", rewrites: {} });
});

test("an edit goes on where its page has died", () => {
  edit("Make two posters");
  const left = JSON.stringify(readUnsent("chat").rewrites);
  cleanup();
  setDraft("chat.rewrites", left);
  open();
  fireEvent.click(screen.getByLabelText("Save edit"));
  expect(change.mock.calls).toEqual([["held", { text: "Make two posters" }]]);
});

test.each([
  ["saved", "Save edit", "Make two posters", [["held", { text: "Make two posters" }]]],
  ["saved without a change", "Save edit", "Make a poster", []],
  ["called off", "Cancel edit", "Make two posters", []],
])("an edit that is %s ends there", (_, button, text, changes) => {
  edit(text);
  fireEvent.click(screen.getByLabelText(button));
  expect(change.mock.calls).toEqual(changes);
  expect(readUnsent("chat")).toMatchObject({ text: "", rewrites: {} });
});
