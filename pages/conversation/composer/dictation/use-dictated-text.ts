import { type Dispatch, type SetStateAction, useEffect, useRef } from "react";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { noteReturn } from "~/pages/threads/sending/kept-unsent.ts";
import { useDictation } from "./use-dictation.ts";

interface Composing {
  readonly workspaceId: string;
  readonly draftKey: string;
  readonly value: string;
  readonly onChange: Dispatch<SetStateAction<string>>;
  /** Nothing can be sent right now. */
  readonly isInert: boolean;
  readonly send: () => void;
  /** The words are in, and the person goes on writing. */
  readonly onDone: () => void;
}

/** Dictates into a composer. Words that were to be sent wait until they can be, unless the text is changed. */
export function useDictatedText({ value, onChange, isInert, send, onDone, ...place }: Composing) {
  /** The text that is to be sent. */
  const pending = useRef<string>(undefined);
  const hasDictated = useRef(false);
  const isHere = useIsHere();
  const dictation = useDictation(place, (words, wantsSend) => {
    if (wantsSend) pending.current = joined(value, words);
    if (!words) return;
    hasDictated.current = true;
    onChange((text) => joined(text, words));
    if (wantsSend && !isHere.current) noteReturn(place.draftKey);
  });

  const { active } = dictation;
  const live = useLatest({ send, onDone });
  const wasActive = useRef(false);
  useEffect(() => {
    const hasEnded = wasActive.current && !active;
    wasActive.current = active;
    if (active) return;
    if (pending.current === undefined) {
      if (hasEnded) live.current.onDone();
      return;
    }
    const isUnchanged = pending.current === value;
    if (isUnchanged && isInert) return;
    pending.current = undefined;
    if (isUnchanged) live.current.send();
  }, [active, value, isInert, live]);

  return {
    ...dictation,
    /** Whether words were dictated since the last call. */
    takeDictated: (): boolean => {
      const was = hasDictated.current;
      hasDictated.current = false;
      return was;
    },
  };
}

function joined(text: string, words: string): string {
  if (!words) return text;
  return text.trim() ? `${text.trimEnd()} ${words}` : words;
}
