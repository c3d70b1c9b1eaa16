/*
 * Checks that message text survives the way into a document and back, and that the trigger is
 * found only where a mention can begin. Each trigger case builds a document from text and sets the
 * caret or a selection in it.
 */
import { EditorState, Selection, TextSelection } from "prosemirror-state";
import { expect, test } from "vitest";
import { mentionTrigger } from "./mention-trigger.ts";
import { messageDocFromText, textOfMessageDoc } from "./message-document.ts";

// Covers empty text, blank lines at the edges, escaped brackets, an encoded space and a link that
// isn't a mention.
test.each([
  "",
  "One line",
  "\nTwo\n\nlines [Shot list](app:a1)\n",
  "[a \\[b\\]](file:shots/a%20b.png)[x](skill:x) [not a mention](https://a.example)",
])("%j comes back out of the document as it went in", (text) => {
  expect(textOfMessageDoc(messageDocFromText(text))).toBe(text);
});

// Forty letters after the sign are still a query; forty-one are not.
test.each([
  ["@", "@"],
  ["make /story", "/story"],
  ["one\n@her", "@her"],
  ["[x](skill:x)@her", "@her"],
  ["mail@her", undefined],
  ["and/or", undefined],
  ["@her ", undefined],
  [`@${"q".repeat(40)}`, `@${"q".repeat(40)}`],
  [`@${"q".repeat(41)}`, undefined],
  // The letter before the "@" lies outside of what is looked at.
  [`a@${"q".repeat(41)}`, undefined],
])("behind %j the person completes %j", (text, completed) => {
  const doc = messageDocFromText(text);
  const state = EditorState.create({ doc, selection: Selection.atEnd(doc) });
  const trigger = mentionTrigger(state);
  // Reads the range back from the document, so wrong positions fail even if the query is right.
  const found = trigger && [trigger.char + trigger.query, doc.textBetween(trigger.from, trigger.to)];
  expect(found).toEqual(completed && [completed, completed]);
});

test("nothing is completed while text is selected", () => {
  const doc = messageDocFromText("@her");
  expect(
    mentionTrigger(EditorState.create({ doc, selection: TextSelection.create(doc, 1, 3) })),
  ).toBeUndefined();
});
