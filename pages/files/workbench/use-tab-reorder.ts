import { type RefObject, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import { useShortcuts } from "~/pages/base/shortcuts/dispatch.ts";
import { useLatest } from "~/pages/base/use-latest.ts";
import { tabLabel } from "~/pages/threads/tabs/tab-keys.ts";
import { createTabReorder } from "./tab-reorder.ts";

interface TabReorderOptions {
  readonly tabs: readonly string[];
  readonly hidden: readonly string[];
  /** Takes the new order of all tabs; absent where they keep theirs. */
  readonly onReorder: ((tabs: readonly string[]) => void) | undefined;
}

/** Lets people change the order of tabs with the pointer and the keyboard. Gives what to tell who can't see it. */
export function useTabReorder(strip: RefObject<HTMLElement | null>, options: TabReorderOptions): string {
  const { tabs, hidden, onReorder } = options;
  const [status, setStatus] = useState("");
  const refocused = useRef("");
  const reorder = useRef<ReturnType<typeof createTabReorder>>(undefined);
  const visible = useMemo(() => tabs.filter((key) => !hidden.includes(key)), [tabs, hidden]);
  const moveTo = (key: string, index: number): void => {
    if (!visible.includes(key)) return;
    onReorder?.([...visible.filter((other) => other !== key).toSpliced(index, 0, key), ...hidden]);
    setStatus(`Moved ${tabLabel(key)} to position ${index + 1} of ${tabs.length}.`);
  };
  const latest = useLatest(moveTo);

  const canReorder = onReorder !== undefined;
  useEffect(() => {
    if (!strip.current || !canReorder) return undefined;
    const controller = createTabReorder(strip.current, (key, index) => latest.current(key, index));
    reorder.current = controller;
    return () => {
      controller.dispose();
      reorder.current = undefined;
    };
  }, [strip, canReorder, latest]);
  useLayoutEffect(() => {
    reorder.current?.changed();
    // A tab that moves in the page loses the focus.
    if (visible.includes(refocused.current)) tabButton(strip.current, refocused.current)?.focus();
    refocused.current = "";
  }, [strip, visible]);

  const step = (by: number) => {
    const focused = (): string =>
      document.activeElement?.closest<HTMLElement>("[data-tab]")?.dataset["tab"] ?? "";
    return {
      when: () =>
        canReorder && visible.includes(focused()) && visible[visible.indexOf(focused()) + by] !== undefined,
      run: () => {
        const key = focused();
        refocused.current = key;
        moveTo(key, visible.indexOf(key) + by);
      },
    };
  };
  useShortcuts("tab", strip, { "tab.left": step(-1), "tab.right": step(1) });
  return status;
}

export function tabButton(strip: HTMLElement | null, key: string): HTMLElement | null {
  return strip?.querySelector<HTMLElement>(`[data-tab="${CSS.escape(key)}"] [role=tab]`) ?? null;
}
