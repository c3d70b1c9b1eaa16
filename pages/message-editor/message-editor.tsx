/*
 * Wraps a ProseMirror view in a React component whose value is plain text. The view is made on
 * mounting and reads the newest props through `live`. A transaction is first applied, then its
 * text goes to `onChange` if it differs from `known`, then the mention trigger is reported. A
 * value from a render comes in through `follow`, which ignores what equals `known`, so the echo of
 * the field's own text ends there. Pasted and inserted content takes the same way through
 * transactions, where the limit filter may refuse it.
 */
import { baseKeymap } from "prosemirror-commands";
import { history, redo, undo } from "prosemirror-history";
import { keymap } from "prosemirror-keymap";
import { Fragment, type Node, Slice } from "prosemirror-model";
import {
  type Command,
  EditorState,
  Plugin,
  Selection,
  TextSelection,
  type Transaction,
} from "prosemirror-state";
import { EditorView } from "prosemirror-view";
import { type Ref, type RefObject, useImperativeHandle, useLayoutEffect, useRef } from "react";
import type { MentionLink } from "~/pages/base/mentions.ts";
import { dispatchShortcut } from "~/pages/base/shortcuts/dispatch.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { longFieldClass } from "~/pages/ui/long-field-class.ts";
import { appIconGlyph, type Glyphs } from "./glyphs.ts";
import { linkDecorations } from "./link-decorations.ts";
import { MentionNodeView } from "./mention-node-view.ts";
import type { MentionPictureInfo } from "./mention-picture-element.ts";
import { insertMention, mentionTrigger, type MentionTrigger } from "./mention-trigger.ts";
import { messageDocFromText, messageSchema, outsideEditMeta, textOfMessageDoc } from "./message-document.ts";
import "~/pages/ui/mentions.css";
import "./message-editor.css";

export interface MessageEditorHandle {
  readonly focus: (toEnd?: boolean) => void;
  /** In place of what the person is completing. */
  readonly insertMention: (mention: MentionLink) => void;
  /** At a point of the window. */
  readonly dropMention: (mention: MentionLink, x: number, y: number) => void;
  /** Draws the icons of mentioned apps anew, once the apps are known. */
  readonly redrawApps: () => void;
}

interface MessageEditorProps {
  /** Plain text; mentions are links in it. */
  readonly value: string;
  readonly onChange: (text: string) => void;
  readonly label: string;
  readonly placeholder?: string;
  /** The most characters of the text. */
  readonly limit: number;
  readonly hidden?: boolean;
  readonly readOnly?: boolean;
  /** Line breaks become spaces. */
  readonly oneLine?: boolean;
  readonly glyphs?: RefObject<Glyphs>;
  /** The id of the option that the keys move through in a menu beside the field. */
  readonly activeOption?: string;
  readonly picture?: (mention: MentionLink) => MentionPictureInfo | undefined;
  /** Hears each key before anything else; answers whether it used it. */
  readonly onKey?: (event: KeyboardEvent) => boolean;
  readonly onBlur?: () => void;
  readonly onTrigger?: (trigger: MentionTrigger | undefined, view: EditorView) => void;
  /** Answers whether it took the paste, of which so many selected characters would go. */
  readonly onPaste?: (data: DataTransfer, selectedLength: number) => boolean;
  readonly ref?: Ref<MessageEditorHandle>;
  readonly className?: string;
}

/** A field for a message, with mentions and marked web addresses. */
export function MessageEditor(props: MessageEditorProps) {
  const mount = useRef<HTMLDivElement>(null);
  const editor = useRef<{ readonly view: EditorView; readonly follow: (text: string) => void }>(null);
  // The editor outlives a render, so it asks here for what the latest one said.
  const live = useLatest(props);
  const { value, label, placeholder, activeOption, hidden = false } = props;
  const { oneLine = false, readOnly = false } = props;

  // Stands before the effects below: layout effects of a component run in their order, and those
  // need the view.
  useLayoutEffect(() => {
    const created = createEditor(mount.current!, live);
    editor.current = created;
    return () => {
      editor.current = null;
      created.view.destroy();
    };
  }, [live]);

  // In the same task as the render. Any later, a letter typed in between would be overwritten by the older value.
  useLayoutEffect(() => editor.current?.follow(value), [value]);
  useLayoutEffect(() => {
    // Attributes are a function of the state, so the class and `data-empty` change while the
    // person types, without waiting for a render. Only a paragraph with no nodes counts as empty:
    // a lone break or mention doesn't.
    editor.current?.view.setProps({
      editable: () => !readOnly,
      attributes: ({ doc }) => ({
        class: cn("work-composer-editor", longFieldClass(doc.content.size)),
        role: "textbox",
        "aria-label": label,
        ...(!oneLine && { "aria-multiline": "true" }),
        ...(placeholder && { "data-placeholder": placeholder }),
        ...(activeOption && { "aria-activedescendant": activeOption }),
        ...(doc.firstChild?.childCount === 0 && { "data-empty": "" }),
      }),
    });
  }, [label, placeholder, activeOption, oneLine, readOnly]);

  useImperativeHandle(props.ref, () => handleOf(() => editor.current!.view, live), [live]);
  return <div ref={mount} hidden={hidden} className={props.className} />;
}

type Live = RefObject<MessageEditorProps>;

function createEditor(mount: HTMLElement, live: Live) {
  let known = live.current.value;
  const doc = messageDocFromText(known);
  const view = new EditorView(mount, {
    state: EditorState.create({ doc, selection: Selection.atEnd(doc), plugins: pluginsOf(live) }),
    nodeViews: {
      mention: (node) =>
        new MentionNodeView(node, live.current.glyphs?.current ?? null, live.current.picture),
    },
    dispatchTransaction(change) {
      view.updateState(view.state.apply(change));
      if (change.docChanged) {
        // A change refused by the limit filter leaves the state as it was but still says
        // `docChanged`; comparing the texts keeps it unreported.
        const text = textOfMessageDoc(view.state.doc);
        if (text !== known) {
          // Set before the call: a render that it causes brings the same text to `follow`, which
          // must find it known.
          known = text;
          live.current.onChange(text);
        }
      }
      live.current.onTrigger?.(mentionTrigger(view.state), view);
    },
    // Runs before the keymaps of the plugins, so a key used by `onKey` or a shortcut never reaches
    // `breakLine`.
    handleKeyDown(_view, event) {
      if (event.isComposing || event.keyCode === 229) return false;
      return live.current.onKey?.(event) || dispatchShortcut(event);
    },
    handleDOMEvents: { blur: () => live.current.onBlur?.() },
    clipboardTextParser: (text) => sliceOf(text),
    transformPasted: (slice) => inOneParagraph(slice, live.current.oneLine),
    clipboardTextSerializer: ({ content }) => textOfMessageDoc(content),
    handlePaste: (_view, { clipboardData }) => paste(view, clipboardData, live.current),
    // Files and what the app itself lets people drag are for the page around the field.
    handleDrop: (_view, { dataTransfer }) =>
      dataTransfer?.types.some((type) => type === "Files" || type.startsWith("application/x-zumo")) ?? false,
  });

  function follow(text: string): void {
    if (text === known) return;
    known = text;
    const { tr, selection } = view.state;
    const next = messageDocFromText(text);
    // A mention takes one position whatever its label. When a.png becomes lid.png in "Crop a.png
    // now", position 8 still stands before "now", so the selection can be kept by its numbers.
    const hasSameWords = wordsAround(next) === wordsAround(tr.doc);
    tr.replaceWith(0, tr.doc.content.size, next.content);
    tr.setSelection(
      hasSameWords ? TextSelection.create(tr.doc, selection.anchor, selection.head) : Selection.atEnd(tr.doc),
    );
    // Kept out of the history, so that undo can't bring back a text replaced from outside; the
    // mark lets it past the limit.
    view.dispatch(tr.setMeta("addToHistory", false).setMeta(outsideEditMeta, true));
  }
  return { view, follow };
}

/** The text without what its mentions say: only a file has another name when all else is the same. */
function wordsAround(doc: Node): string {
  return doc.textBetween(0, doc.content.size, "", ({ type }) =>
    type === messageSchema.nodes.mention ? "\uFFFC" : "\n",
  );
}

function pluginsOf(live: Live): readonly Plugin[] {
  // The base Enter would split the paragraph, but the document holds only one, so it is taken out
  // and Enter breaks the line instead.
  const { Enter: _enter, "Mod-Enter": _modEnter, ...baseKeys } = baseKeymap;
  const breakLine: Command = (state, dispatch) => {
    if (!live.current.oneLine)
      dispatch?.(state.tr.replaceSelectionWith(messageSchema.node("hard_break")).scrollIntoView());
    // Also true for a single line, so the key counts as used and the browser adds no break of its
    // own.
    return true;
  };
  return [
    history(),
    keymap({
      "Mod-z": undo,
      "Shift-Mod-z": redo,
      "Mod-y": redo,
      Enter: breakLine,
      "Shift-Enter": breakLine,
    }),
    keymap(baseKeys),
    linkDecorations(() => live.current.glyphs?.current ?? null),
    new Plugin({ filterTransaction: (change, state) => isWithin(live.current.limit, change, state) }),
  ];
}

/** What makes a text shorter is always possible. */
function isWithin(limit: number, change: Transaction, { doc }: EditorState): boolean {
  if (!change.docChanged || change.getMeta(outsideEditMeta) !== undefined) return true;
  const { length } = textOfMessageDoc(change.doc);
  // With a limit of 100, a text of 105 may go to 103 but not to another 105.
  return length <= limit || length < textOfMessageDoc(doc).length;
}

function paste(
  view: EditorView,
  data: DataTransfer | null,
  { onPaste, oneLine }: MessageEditorProps,
): boolean {
  if (!data) return true;
  const { from, to } = view.state.selection;
  // The page is asked first. A break or mention in the selection counts as one character here,
  // while the limit counts a mention's whole link.
  if (onPaste?.(data, view.state.doc.textBetween(from, to, "\n", " ").length)) return true;
  const plain = data.getData("text/plain").replace(/\r\n?/g, "\n");
  // Hands a paste without plain words to ProseMirror, which reads its HTML by the schema;
  // `inOneParagraph` then gets the result.
  if (!plain) return false;
  // "a \n\n  b" becomes "a b". The lookbehind lets a match start only at the head of a run of
  // blanks, so a long run without a line feed isn't tried again from each of its characters.
  const text = oneLine ? plain.replace(/(?<!\s)\s*\n\s*/g, " ") : plain;
  view.dispatch(view.state.tr.replaceSelection(sliceOf(text)).scrollIntoView());
  return true;
}

function sliceOf(text: string): Slice {
  // Closed at both ends: the nodes go into the paragraph at the caret instead of arriving as a
  // paragraph.
  return new Slice(messageDocFromText(text).firstChild!.content, 0, 0);
}

/** What comes as several paragraphs would lose all but the first. */
function inOneParagraph(slice: Slice, oneLine = false): Slice {
  // Put before each text block but the first: a heading "One" and a paragraph "two" give One,
  // break, two, or "One two" on one line.
  const between = oneLine ? messageSchema.text(" ") : messageSchema.node("hard_break");
  const nodes: Node[] = [];
  slice.content.forEach((node, _offset, index) => {
    if (node.isTextblock && index > 0) nodes.push(between);
    nodes.push(...(node.isTextblock ? node.children : [node]));
  });
  const isBreak = ({ type }: Node): boolean => type === messageSchema.nodes.hard_break;
  return new Slice(
    Fragment.from(oneLine ? nodes.map((node) => (isBreak(node) ? between : node)) : nodes),
    0,
    0,
  );
}

function handleOf(current: () => EditorView, live: Live): MessageEditorHandle {
  return {
    focus(toEnd = false) {
      const view = current();
      if (toEnd) view.dispatch(view.state.tr.setSelection(Selection.atEnd(view.state.doc)));
      view.focus();
    },
    insertMention(mention) {
      const view = current();
      // Read from the state of this moment, not from what a menu remembers; with nothing to
      // complete, nothing is inserted.
      const trigger = mentionTrigger(view.state);
      if (trigger) insertMention(view, trigger, mention);
    },
    dropMention(mention, left, top) {
      const view = current();
      const position = view.posAtCoords({ left, top })?.pos ?? -1;
      // A point beside the text may give no position, or one outside the paragraph where a mention
      // can't stand; both fall back to the end.
      const isInText = position >= 0 && view.state.doc.resolve(position).parent.inlineContent;
      const at = isInText ? position : Selection.atEnd(view.state.doc).from;
      insertMention(view, { from: at, to: at }, mention);
    },
    redrawApps() {
      const glyphs = live.current.glyphs?.current ?? null;
      // Icons are swapped in the drawn chips alone, with no transaction, so the selection and the
      // history stay.
      for (const chip of current().dom.querySelectorAll<HTMLElement>(".work-mention[data-ref]")) {
        chip.querySelector(".app-icon")?.replaceWith(appIconGlyph(glyphs, chip.dataset["ref"]!));
      }
    },
  };
}
