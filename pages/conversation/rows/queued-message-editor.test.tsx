import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  KeepDraftContext,
  QueuedChangeContext,
  type SubmissionChange,
} from "~/pages/threads/sending/contexts.ts";
import { QueuedMessageEditor } from "./queued-message-editor.tsx";

const change = vi.fn<(id: string, change: SubmissionChange) => void>();
const keep = vi.fn<(text: string) => void>();

beforeEach(() => {
  change.mockClear();
  keep.mockClear();
});
afterEach(cleanup);

function edit(text: string) {
  const view = render(
    <QueuedChangeContext value={change}>
      <KeepDraftContext value={keep}>
        <QueuedMessageEditor id="held" text="Make a poster" onDone={() => view.unmount()} />
      </KeepDraftContext>
    </QueuedChangeContext>,
  );
  fireEvent.change(screen.getByLabelText("Edit queued message"), { target: { value: text } });
  return view;
}

test.each([
  ["whose message is read meanwhile", () => undefined],
  ["whose page is loaded anew", () => window.dispatchEvent(new Event("pagehide"))],
])("an edit %s isn't lost", (_, leave) => {
  const view = edit("Make two posters");
  leave();
  view.unmount();
  expect(keep).toHaveBeenCalledExactlyOnceWith("Make two posters");
});

test.each([
  ["saved", "Save edit", "Make two posters", [["held", { text: "Make two posters" }]]],
  ["saved without a change", "Save edit", "Make a poster", []],
  ["called off", "Cancel edit", "Make two posters", []],
])("an edit that is %s ends there", (_, button, text, changes) => {
  edit(text);
  fireEvent.click(screen.getByLabelText(button));
  expect(change.mock.calls).toEqual(changes);
  expect(keep).not.toHaveBeenCalled();
});
