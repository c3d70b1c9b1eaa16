import { useCallback, useState } from "react";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { readStored, writeStored } from "~/pages/base/storage.ts";

interface PanelWidth {
  /** In pixels; nothing while the person hasn't chosen one. */
  readonly width: number | undefined;
  readonly keep: (width: number | undefined) => void;
}

/** The width that the person gave a panel on this device. */
export function usePanelWidth(panelId: string): PanelWidth {
  const key = localKeys.panelWidth + panelId;
  const [width, setWidth] = useState(() => readWidth(key));
  const keep = useCallback(
    (next: number | undefined) => {
      writeStored("local", key, next === undefined ? undefined : String(Math.round(next)));
      setWidth(next);
    },
    [key],
  );
  return { width, keep };
}

function readWidth(key: string): number | undefined {
  const width = Number(readStored("local", key));
  return Number.isFinite(width) && width > 0 ? width : undefined;
}
