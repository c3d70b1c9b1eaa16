import { useMutation } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import type { DroppedItem } from "~/pages/base/drag-types.ts";
import { playUiSound } from "~/pages/ui/sound.ts";
import type { RepositorySource } from "../client/branches.ts";
import { uploadDroppedEntries } from "./upload-dropped.ts";

interface UploadRequest {
  readonly items: readonly DroppedItem[];
  readonly folder: string;
  /** Clipboards call every picture the same, so each gets a name of its own. */
  readonly isPasted: boolean;
}

/** Uploads what the person drops, pastes or picks; it ends when the view goes. */
export function useFileUpload(source: RepositorySource | undefined, onSettled: () => void) {
  const running = useRef<AbortController>(undefined);
  useEffect(() => () => running.current?.abort(), []);
  const upload = useMutation({
    mutationFn: async ({ items, folder, isPasted }: UploadRequest) => {
      const own = new AbortController();
      running.current = own;
      await uploadDroppedEntries(source!, items, folder, own.signal, isPasted);
    },
    onSuccess: () => playUiSound("saved"),
    onSettled,
  });
  return {
    busy: upload.isPending,
    error: upload.error,
    clearError: upload.reset,
    upload(items: readonly DroppedItem[], folder: string, isPasted = false): void {
      if (source && items.length > 0 && !upload.isPending) upload.mutate({ items, folder, isPasted });
    },
  };
}
