import { agentPageTitle } from "~/pages/threads/tabs/page-title.ts";
import { WebIcon } from "~/pages/ui/icons.tsx";

/** Tells that a message was sent from a page. */
export function SubmittedFromLine({ ui }: { readonly ui: string }) {
  return (
    <p className="flex items-center gap-1 text-meta">
      <WebIcon size={12} aria-hidden />
      Submitted from {agentPageTitle(ui)}
    </p>
  );
}
