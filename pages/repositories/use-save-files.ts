import { type RefObject, useRef, useState } from "react";
import { useIsHere } from "~/pages/base/use-is-here.ts";
import { toast } from "~/pages/ui/toast.tsx";
import { errorText } from "./errors.ts";
import type { OnStart } from "./save-file.ts";

/** A save from the press to its end. */
export interface Saving {
  /** A file's name, or "3 items". */
  readonly label: string;
  /** It runs once the first bytes can come. */
  readonly state: "preparing" | "running" | "failed";
  readonly error?: unknown;
}

/**
 * Saves, and calls `onStart` once the first bytes can come. Gives false when the person cancels. Who tries again may have
 * heard that the file changed, and wants it as it is now.
 */
type Run = (onStart: OnStart, isAgain: boolean) => Promise<boolean>;

export interface SaveFiles {
  readonly saving: Saving | undefined;
  readonly save: (label: string, run: Run) => void;
  /** Tries the last one again. */
  readonly again: () => void;
  readonly dismiss: () => void;
}

interface SaveOptions {
  /** The element that shows how it goes, where that may be hidden: a failure then has a toast, too. */
  readonly view?: RefObject<Element | null> | undefined;
  /** The one toast that tells of everything, where the view itself has no place for a failure. */
  readonly toastId?: string;
  readonly startText?: (label: string) => string;
}

/** Saves files to the person's disk, and knows how that goes. */
export function useSaveFiles(options: SaveOptions = {}): SaveFiles {
  const { view, toastId, startText = startedText } = options;
  const [saving, setSaving] = useState<Saving>();
  const last = useRef<{ readonly label: string; readonly run: Run }>(undefined);
  const isShown = useIsHere();

  const save = (label: string, run: Run, isAgain = false): void => {
    const own = { label, run };
    last.current = own;
    // A later save shows in the place of this one.
    const tell = (next: Saving | undefined): void => {
      if (last.current === own) setSaving(next);
    };
    const fail = (error: unknown): void => {
      last.current = own;
      setSaving({ label, state: "failed", error });
      const isInSight = isShown.current && (view?.current?.checkVisibility() ?? true);
      if (toastId === undefined && isInSight) return;
      const action = { label: "Try again", onClick: () => save(label, run, true) };
      toast.error(errorText(error), { id: toastId, action });
    };
    tell({ label, state: "preparing" });
    let started: string | undefined;
    const onStart: OnStart = (cancel) => {
      tell({ label, state: "running" });
      started = toast(startText(label), {
        id: toastId,
        stays: true,
        action: { label: "Cancel", onClick: cancel },
      });
    };
    run(onStart, isAgain).then(
      (isSaved) => {
        tell(undefined);
        if (started === undefined) return;
        if (isSaved) toast.done(started, startText(label));
        else toast.close(started);
      },
      (error: unknown) => {
        if (started !== undefined && started !== toastId) toast.close(started);
        fail(error);
      },
    );
  };
  return {
    saving,
    save,
    again: () => last.current && save(last.current.label, last.current.run, true),
    dismiss: () => setSaving(undefined),
  };
}

function startedText(label: string): string {
  return `Download started for ${label}`;
}
