import { type Ref, type RefObject, useCallback, useImperativeHandle, useLayoutEffect, useRef } from "react";
import { isFocusInUse } from "~/pages/base/shortcuts/dispatch.ts";
import type { MessageEditorHandle } from "~/pages/message-editor/message-editor.tsx";

export interface ComposerHandle {
  readonly focus: () => void;
  /** What the person was at has ended: they go on here, unless they write somewhere else. */
  readonly goOn: () => void;
}

interface FocusOptions {
  readonly editor: RefObject<MessageEditorHandle | null>;
  readonly handle: Ref<ComposerHandle> | undefined;
  readonly autoFocus: boolean;
  /** On a touch screen, the focus opens a keyboard over the chat: it comes only with a press. */
  readonly isCoarse: boolean;
}

/** For so long, Enter may have been meant for what had the keys before. */
const handOverMs = 1000;

/** When the composer takes the focus by itself. */
export function useComposerFocus({ editor, handle, autoFocus, isCoarse }: FocusOptions) {
  const handedOverAt = useRef(-Infinity);
  const focus = useCallback(() => editor.current?.focus(), [editor]);
  const goOn = useCallback((): boolean => {
    const isFree = !isCoarse && !isFocusInUse();
    if (isFree) focus();
    return isFree;
  }, [focus, isCoarse]);
  useImperativeHandle(
    handle,
    () => ({
      focus,
      goOn() {
        if (goOn()) handedOverAt.current = Date.now();
      },
    }),
    [focus, goOn],
  );
  // Before the next letter: this composer may take the place of another, in which the person is typing.
  useLayoutEffect(() => {
    if (autoFocus && !isCoarse && !document.activeElement?.closest(openPopupSelector)) {
      editor.current?.focus(true);
    }
  }, [editor, autoFocus, isCoarse]);
  return {
    focus,
    goOn,
    /** Whether Enter is meant for the composer, which may only just have taken over the keys. */
    hasSettled: (): boolean => Date.now() - handedOverAt.current > handOverMs,
    /** The person types here. */
    settle: (): void => void (handedOverAt.current = -Infinity),
  };
}

/** What keeps the focus. The last part finds the button of a menu that has just opened and has no focus yet. */
const openPopupSelector =
  ':is([role="dialog"], [role="alertdialog"], [role="menu"]):not([data-closed]), [aria-haspopup][aria-expanded="true"]';
