/*
 * Drives the message field in a real browser, by keys, pastes and drops, and checks the plain text
 * that it reports. Tests start from `write`, which renders the field, clicks into it and moves the
 * caret to the end, then hands back the field, a reader for its latest text and a way to give it
 * another from outside. Typing goes through the browser's input, while paste, copy and drop events
 * are made by hand.
 */
import "~/pages/ui/styles.css";
import { render, screen } from "@testing-library/react";
import { createRef } from "react";
import { expect, test } from "vitest";
import { cdp, userEvent } from "vitest/browser";
import { MessageEditor, type MessageEditorHandle } from "./message-editor.tsx";

type Settings = Partial<Parameters<typeof MessageEditor>[0]>;

/** A field whose text the test can read and give. */
async function write({ value = "", ...settings }: Settings = {}) {
  let text = value;
  const view = () => <MessageEditor label="Message" limit={100} value={text} onChange={give} {...settings} />;
  const { rerender } = render(view());
  // Both the field's `onChange` and the test's own hand. An echo of what was typed equals what the
  // field already knows and changes nothing; another text replaces the document.
  function give(next: string): void {
    text = next;
    rerender(view());
  }
  const field = screen.getByRole("textbox", { name: "Message" });
  await userEvent.click(field);
  // To the end of the text: a Mac has another key for it.
  await userEvent.keyboard("{ControlOrMeta>}{End}{ArrowDown}{/ControlOrMeta}");
  return { field, read: () => text, give };
}

/**
 * A made-up event inserts nothing by itself, so what reaches the text came through the editor's
 * own handling.
 */
function paste(field: HTMLElement, types: Readonly<Record<string, string>>): void {
  const clipboardData = new DataTransfer();
  for (const [type, data] of Object.entries(types)) clipboardData.setData(type, data);
  field.dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
}

test("what was typed can be undone, what was given from outside can't", async () => {
  const { field, read, give } = await write({ value: "A draft" });
  await userEvent.keyboard(" of mine");
  await expect.poll(read).toBe("A draft of mine");
  // What was typed slowly takes several steps.
  const press = async (keys: string) => {
    await userEvent.keyboard(keys);
    return read();
  };
  // Each try of the poll presses the keys once more, until the text fits.
  await expect.poll(() => press("{ControlOrMeta>}z{/ControlOrMeta}")).toBe("A draft");
  await expect.poll(() => press("{ControlOrMeta>}{Shift>}z{/Shift}{/ControlOrMeta}")).toBe("A draft of mine");
  await userEvent.keyboard("{Backspace}");
  // This change is no step of the history, so the two undos below must not bring the draft back,
  // and "New" lands in an empty field.
  give("");
  await expect.poll(() => field.textContent).toBe("");
  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}{ControlOrMeta>}z{/ControlOrMeta}New");
  await expect.poll(read).toBe("New");
});

test("a mentioned file gets another name, and the caret stays", async () => {
  const { read, give } = await write({ value: "Crop [a.png](file:a.png) now" });
  await userEvent.keyboard("{ArrowLeft}{ArrowLeft}{ArrowLeft}");
  give("Crop [lid.png](file:lid.png) now");
  await userEvent.keyboard("right ");
  await expect.poll(read).toBe("Crop [lid.png](file:lid.png) right now");
});

test("everything selected gives way to what is typed next", async () => {
  const { read } = await write({ value: "One\n[x](skill:x) two" });
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}New{Enter}line");
  await expect.poll(read).toBe("New\nline");
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}{Backspace}");
  await expect.poll(read).toBe("");
  await userEvent.keyboard("Again");
  await expect.poll(read).toBe("Again");
});

test.each([
  ["lines in any system's form", {}, { "text/plain": "a\r\nb\rc" }, "> a\nb\nc"],
  ["into one line", { oneLine: true }, { "text/plain": "a \n\n  b\nc" }, "> a b c"],
  [
    "rich text as its words",
    {},
    { "text/plain": "Bold words", "text/html": "<b>Bold</b> <i>words</i>" },
    "> Bold words",
  ],
  [
    "rich text without plain words beside it",
    {},
    { "text/html": "<h1>One</h1><p>two <b>three</b></p>" },
    "> One\ntwo three",
  ],
  ["a mention", {}, { "text/plain": "see [a](file:a.png)" }, "> see [a](file:a.png)"],
  ["nothing of what is too long", {}, { "text/plain": "x".repeat(99) }, "> "],
])("pastes %s", async (_name, settings, types, expected) => {
  // Starting from "> " shows that a paste lands at the caret and keeps what stands before it. In
  // the last case 2 + 99 characters pass the limit of 100, so the whole paste is refused, not cut.
  const { field, read } = await write({ value: "> ", ...settings });
  paste(field, types);
  await expect.poll(read).toBe(expected);
  // A pasted mention must be one chip; as bare letters it would read the same in the text.
  expect(field.querySelectorAll(".work-mention")).toHaveLength(expected.includes("](") ? 1 : 0);
});

test("a full field takes nothing more, but can always be shortened", async () => {
  const { read } = await write({ value: "x".repeat(101) });
  // At 101 characters the y is refused and Backspace leads to 100. The next y would make 101 and
  // is refused too, Backspace leaves 99, and z fits again.
  await userEvent.keyboard("y{Backspace}");
  await expect.poll(read).toBe("x".repeat(100));
  await userEvent.keyboard("y{Backspace}z");
  await expect.poll(read).toBe(`${"x".repeat(99)}z`);
});

test("a mention is deleted, copied and passed as a whole", async () => {
  const { field, read } = await write({ value: "a [Shot list](app:a1) b" });
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}");
  const clipboardData = new DataTransfer();
  field.dispatchEvent(new ClipboardEvent("copy", { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData("text/plain")).toBe("a [Shot list](app:a1) b");

  // The first press drops the selection and puts the caret at the end. Of the four back, two pass
  // " b", one selects the mention and one leaves it on its far side.
  await userEvent.keyboard("{ArrowRight}{ArrowLeft}{ArrowLeft}{ArrowLeft}{ArrowLeft}c");
  await expect.poll(read).toBe("a c[Shot list](app:a1) b");
  await userEvent.keyboard("{ArrowRight}{ArrowRight}{Backspace}");
  await expect.poll(read).toBe("a c b");
});

test("a mention lands where it is dropped, and files are left to the page", async () => {
  const editor = createRef<MessageEditorHandle>();
  const { field, read } = await write({ value: "ab", ref: editor });
  const { left, top, height } = field.querySelector("p")!.getBoundingClientRect();
  const files = new DataTransfer();
  files.items.add(new File(["words"], "words.txt", { type: "text/plain" }));
  files.setData("text/plain", "words");
  const at = { clientX: left + 1, clientY: top + height / 2 };
  // The drop also carries words as text, so "words" would show up in the field if the editor took
  // it.
  field.dispatchEvent(new DragEvent("drop", { dataTransfer: files, ...at, bubbles: true, cancelable: true }));
  editor.current!.dropMention({ kind: "app", label: "Shots", ref: "a1" }, at.clientX, at.clientY);
  expect(read()).toBe("[Shots](app:a1) ab");
});

test("a web address gets its globe without taking the caret away", async () => {
  const { field, read } = await write();
  await userEvent.keyboard("See tidewater.com and go on");
  await expect.poll(read).toBe("See tidewater.com and go on");
  expect(field.querySelector(".work-link")?.textContent).toBe("tidewater.com");
  expect(field.querySelectorAll(".work-link-icon")).toHaveLength(1);
});

test("keys that compose a word are the input method's", async () => {
  const keys: string[] = [];
  const { read } = await write({
    value: "犬",
    onKey: ({ key }) => {
      keys.push(key);
      return false;
    },
  });
  // Forgets the keys with which `write` moved the caret.
  keys.length = 0;
  const session = cdp();
  for (const word of ["n", "ね", "ねこ", "猫"]) {
    // Each word replaces the one composed before it; `insertText` then settles the last.
    await session.send("Input.imeSetComposition", {
      text: word,
      selectionStart: word.length,
      selectionEnd: word.length,
    });
  }
  await session.send("Input.dispatchKeyEvent", {
    type: "rawKeyDown",
    key: "Enter",
    code: "Enter",
    windowsVirtualKeyCode: 229,
  });
  await session.send("Input.insertText", { text: "猫" });
  await expect.poll(read).toBe("犬猫");
  expect(keys).toEqual([]);
});
