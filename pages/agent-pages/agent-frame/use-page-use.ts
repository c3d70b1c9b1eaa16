import { type RefObject, useCallback, useEffect, useRef } from "react";
import { useLatest } from "~/pages/base/use-latest.ts";
import { callRules } from "../protocol/call-rules.ts";
import { onFocusMoved } from "./keep-focus.ts";
import type { PageHost } from "./page-link.ts";

/**
 * Tells whether the person is at work in a page: they are in it, also while they look into another program, or it does
 * something for them. Once it has sent something they are done, until they go on in it.
 */
export function usePageUse(
  frame: RefObject<HTMLIFrameElement | null>,
  serve: PageHost["serve"],
  onUse: ((isInUse: boolean) => void) | undefined,
): Pick<PageHost, "serve" | "onPress"> {
  const tell = useLatest(onUse);
  const isActing = useRef(false);
  const hasSent = useRef(false);
  const look = useCallback((): void => {
    const isInside = document.activeElement === frame.current;
    tell.current?.(isActing.current || (isInside && !hasSent.current));
  }, [frame, tell]);
  useEffect(() => onFocusMoved(look), [look]);
  const goOn = (): void => {
    hasSent.current = false;
    look();
  };
  return {
    onPress: goOn,
    serve: async (call, signal) => {
      const { alone = false } = callRules[call.method];
      if (alone) isActing.current = true;
      // Pages save by themselves, too.
      if (alone || (call.method === "zumo.save" && navigator.userActivation.isActive)) goOn();
      const result = await serve(call, signal).finally(() => {
        // Who hasn't looked back yet still has to see how it went.
        if (alone) isActing.current = false;
      });
      if (call.method === "zumo.submit") {
        hasSent.current = true;
        look();
      }
      return result;
    },
  };
}
