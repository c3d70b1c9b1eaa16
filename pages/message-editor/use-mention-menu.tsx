/*
 * Keeps the state of the mention menu between the editor and the list. The editor reports its
 * trigger through `onTrigger`, the trigger decides the items, `onKey` moves through them or picks
 * one, and the pick goes back through the editor's handle. The caller has to place `menu` in the
 * box and give `editor` to the same field that the handle belongs to. An Enter pressed too early
 * can be held and answered once the wait is over.
 */
import type { EditorView } from "prosemirror-view";
import {
  type ReactNode,
  type RefObject,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { App } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { useApps } from "~/pages/agent-pages/apps/apps.ts";
import { comboFromEvent } from "~/pages/base/shortcuts/combos.ts";
import { dispatchShortcut } from "~/pages/base/shortcuts/dispatch.ts";
import { GlyphStash } from "./glyph-stash.tsx";
import { type MentionMenuItem, type NamedFile, useMentionMenuItems } from "./mention-menu-items.ts";
import { MentionMenuList, optionId } from "./mention-menu-list.tsx";
import type { MentionPictureInfo } from "./mention-picture-element.ts";
import type { MentionTrigger } from "./mention-trigger.ts";
import type { MessageEditor, MessageEditorHandle } from "./message-editor.tsx";

interface MentionMenuSettings {
  readonly workspaceId: string;
  readonly sessionId: string;
  readonly repositoryId: string;
  readonly named: readonly NamedFile[];
  readonly editor: RefObject<MessageEditorHandle | null>;
  /** The menu stands over it. */
  readonly box: RefObject<HTMLElement | null>;
  /** Keeps the menu away. */
  readonly closed?: boolean;
  /** Enter sends when it picks nothing. */
  readonly enterSends?: boolean;
}

interface MentionMenu {
  readonly open: boolean;
  readonly dismiss: () => void;
  /** Stands in the box. */
  readonly menu: ReactNode;
  /** What the editor is given. */
  readonly editor: Pick<
    Parameters<typeof MessageEditor>[0],
    "glyphs" | "picture" | "activeOption" | "onTrigger" | "onKey" | "onBlur"
  >;
}

const noApps: readonly App[] = [];
const menuWidthPx = 320;
const indentPx = 12;

/** The menu that opens over the composer when the person types "@" or "/". */
export function useMentionMenu(settings: MentionMenuSettings): MentionMenu {
  const { workspaceId, sessionId, repositoryId, named, editor, box } = settings;
  const { closed = false, enterSends = true } = settings;
  const id = useId();
  const glyphs = useRef<HTMLDivElement>(null);
  const [trigger, setTrigger] = useState<MentionTrigger>();
  const [chosen, setChosen] = useState(0);
  const [left, setLeft] = useState(0);
  /** Where the person closed the menu: it stays away from that character. */
  const dismissedAt = useRef<number>(undefined);
  /** Of the files that the menu has shown, by path. */
  const pictures = useRef(new Map<string, MentionPictureInfo>());
  const keepPicture = useCallback(
    (path: string, picture: MentionPictureInfo) => void pictures.current.set(path, picture),
    [],
  );
  /** Pressed before the skills had come. */
  const heldEnter = useRef<KeyboardEvent>(undefined);

  const { data: apps = noApps } = useApps(workspaceId, repositoryId);
  const listed = useMentionMenuItems(trigger, { workspaceId, sessionId, repositoryId, named });
  const { items, waiting } = listed;
  // The list may shrink under the chosen row: a choice of 5 among 3 items gives 2, and an empty
  // list gives 0.
  const active = Math.min(chosen, Math.max(0, items.length - 1));
  const open = trigger !== undefined && !closed;

  const close = () => {
    heldEnter.current = undefined;
    setTrigger(undefined);
  };
  const pick = ({ mention }: MentionMenuItem) => {
    // Can close first: the handle finds the place to fill from the editor's own state.
    close();
    editor.current?.insertMention(mention);
  };

  useLayoutEffect(() => {
    if (apps.length) editor.current?.redrawApps();
  }, [editor, apps]);

  const answerHeldEnter = useRef(() => {});
  // Renewed after each render, so that the effect below answers with the items and the row of the
  // latest one, though it runs only when `waiting` changes.
  useLayoutEffect(() => {
    answerHeldEnter.current = () => {
      const event = heldEnter.current;
      // Taken out first, so one press is answered once.
      heldEnter.current = undefined;
      const item = items[active];
      if (!event) return;
      if (item) pick(item);
      else dispatchShortcut(event);
    };
  });
  useEffect(() => {
    if (!waiting) answerHeldEnter.current();
  }, [waiting]);

  const onTrigger = (found: MentionTrigger | undefined, view: EditorView) => {
    // The menu opens only for what the person types, not for a text that is put into the field.
    const next = view.hasFocus() ? found : undefined;
    // Once nothing is being completed, a new character at the same place may open the menu again.
    if (!next) dismissedAt.current = undefined;
    const shown = next?.from === dismissedAt.current ? undefined : next;
    // Reports come after each transaction; an unchanged trigger must not reset the chosen row or
    // drop a held Enter.
    if (shown?.from === trigger?.from && shown?.char === trigger?.char && shown?.query === trigger?.query)
      return;
    heldEnter.current = undefined;
    setChosen(0);
    setTrigger(shown);
    // Placed when the trigger starts at another position, so the menu doesn't wander with each
    // letter of the query.
    if (shown && shown.from !== trigger?.from) setLeft(leftOf(shown, view, box.current));
  };

  const onKey = (event: KeyboardEvent): boolean => {
    const combo = comboFromEvent(event);
    if (!open) return false;
    if (combo === "ArrowDown" || combo === "ArrowUp") {
      const step = combo === "ArrowDown" ? 1 : -1;
      // Adding the length wraps upward too: from row 0 of 3, up gives (0 - 1 + 3) % 3 = 2.
      if (items.length) setChosen((active + step + items.length) % items.length);
      return true;
    }
    if (combo !== "Enter" && combo !== "Tab") return false;
    const item = items[active];
    if (item) {
      pick(item);
      return true;
    }
    // Enter would send the message before it is known whether the "/" word names a skill. Where it
    // isn't held, false lets the key go on to the field.
    const isHeld = combo === "Enter" && enterSends && trigger.char === "/" && waiting;
    if (isHeld) heldEnter.current = event;
    return isHeld;
  };

  return {
    open,
    dismiss() {
      dismissedAt.current = trigger?.from;
      close();
    },
    menu: (
      <>
        <GlyphStash glyphs={glyphs} apps={apps} />
        {open && (
          <MentionMenuList
            id={id}
            trigger={trigger}
            {...listed}
            active={active}
            left={left}
            workspaceId={workspaceId}
            repositoryId={repositoryId}
            onPicture={keepPicture}
            onHover={setChosen}
            onPick={pick}
          />
        )}
      </>
    ),
    editor: {
      glyphs,
      picture: ({ kind, ref }) => (kind === "file" ? pictures.current.get(ref) : undefined),
      onTrigger,
      onKey,
      onBlur: close,
      ...(open && items.length > 0 && { activeOption: optionId(id, active) }),
    },
  };
}

/** So that the menu's words stand under each other with the character, inside the box. */
function leftOf({ from }: MentionTrigger, view: EditorView, box: HTMLElement | null): number {
  if (!box) return 0;
  const { left, width } = box.getBoundingClientRect();
  // In a box 600 wide that starts at 100, a character at 450 gives 338, cut to 280 so that the
  // menu ends at the box's edge. A box narrower than the menu gives 0.
  return Math.max(0, Math.min(view.coordsAtPos(from).left - left - indentPx, width - menuWidthPx));
}
