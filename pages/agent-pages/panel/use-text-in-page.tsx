import { useBlocker, useRouter } from "@tanstack/react-router";
import { type ReactNode, useEffect, useState } from "react";
import { holdUnsavedWork } from "~/pages/base/unsaved-work.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { DiscardQuestion } from "~/pages/files/workbench/discard-question.tsx";
import { noteOpenPage } from "~/pages/threads/tabs/open-pages.ts";

interface PageOnShow {
  readonly path: string;
  readonly title: string;
  /** The version that can be seen; empty while that is one in the making. */
  readonly revisionId: string;
  readonly newestId: string;
  /** The person has typed something into it that is nowhere else. */
  readonly hasText: boolean;
  /** Nothing keeps the page any more. */
  readonly letGo: () => void;
  readonly onChoose: (revisionId: string) => void;
}

interface Asked {
  /** What would take the text along. */
  readonly by: string;
  readonly answer: (isGivenUp: boolean) => void;
}

/** Sees to it that what was typed into a page goes only when the person agrees, whichever way leads out of the page. */
export function useTextInPage(page: PageOnShow): {
  readonly choose: (revisionId: string) => void;
  readonly question: ReactNode;
} {
  const { path, title, revisionId, newestId, hasText, letGo, onChoose } = page;
  const [asked, setAsked] = useState<Asked>();
  const ask = (by: string): Promise<boolean> =>
    new Promise((answer) => {
      asked?.answer(false);
      setAsked({ by, answer });
    });
  // Once the page is gone, nobody waits for an answer any more.
  useEffect(() => () => asked?.answer(true), [asked]);
  const choose = async (id: string): Promise<void> => {
    const isOnShow = (id || newestId) === revisionId;
    if (hasText && (isOnShow || !(await ask("Opening another version")))) return;
    letGo();
    latest.current.onChoose(id);
  };
  const latest = useLatest({ choose, letGo, onChoose });
  useEffect(
    () =>
      noteOpenPage(path, {
        revisionId,
        hasText,
        choose: (id) => void latest.current.choose(id),
        giveUpText: () => latest.current.letGo(),
      }),
    [path, revisionId, hasText, latest],
  );
  useEffect(() => (hasText ? holdUnsavedWork() : undefined), [hasText]);
  useBlocker({
    disabled: !hasText,
    enableBeforeUnload: false,
    shouldBlockFn: async ({ current, next }) => {
      // Whoever signs out was asked already, or has no choice.
      const isFree = next.pathname === "/login" || chatAt(next) === chatAt(current);
      return !isFree && !(await ask("Leaving this chat"));
    },
  });
  const router = useRouter();
  useEffect(
    () =>
      // Not as soon as the person agrees: the question about another page may still keep them in the chat.
      router.subscribe("onBeforeNavigate", ({ fromLocation, toLocation }) => {
        if (fromLocation && chatAt(fromLocation) !== chatAt(toLocation)) latest.current.letGo();
      }),
    [router, latest],
  );
  const settle = (isGivenUp: boolean): void => {
    asked?.answer(isGivenUp);
    setAsked(undefined);
  };
  return {
    choose: (id) => void choose(id),
    question: (
      <DiscardQuestion
        label={asked && title}
        by={asked?.by}
        onKeep={() => settle(false)}
        onDiscard={() => settle(true)}
      />
    ),
  };
}

interface Address {
  readonly pathname: string;
  readonly search: object;
}

/** Tells an address with another chat from one at which just the panel shows something else. */
function chatAt({ pathname, search }: Address): string {
  return `${pathname} ${"space" in search ? String(search.space) : ""}`;
}
