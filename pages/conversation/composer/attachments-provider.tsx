import type { ReactNode } from "react";
import { AttachmentsContext } from "./attachments-state.ts";
import { useAttachments } from "./use-attachments.ts";

type AttachmentsProviderProps = Parameters<typeof useAttachments>[0] & { readonly children: ReactNode };

/** Everything that shows, adds or sends a chat's attachments shares one state of them. */
export function AttachmentsProvider({ children, ...place }: AttachmentsProviderProps) {
  return <AttachmentsContext value={useAttachments(place)}>{children}</AttachmentsContext>;
}
