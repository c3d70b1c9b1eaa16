import { useShared } from "~/pages/base/shared-value.ts";
import { SuggestedRepliesContext } from "~/pages/threads/sending/contexts.ts";
import { cn } from "~/pages/ui/class-names.ts";
import { ElbowIcon } from "~/pages/ui/icons.tsx";

/** Answers that the agent suggested: one press sends one. */
export function SuggestedReplies({ appear }: { readonly appear: boolean }) {
  const offer = useShared(SuggestedRepliesContext, (standing) => standing);
  const replies = offer?.replies.filter(({ label }) => label.trim()) ?? [];
  if (!offer || !replies.length) return null;
  return (
    <ul aria-label="Suggested replies" className={cn("flex flex-col", appear && "animate-arrive")}>
      {replies.map(({ label, detail }) => (
        <li key={label}>
          <button
            type="button"
            onClick={() => offer.send(label)}
            className={cn(
              "film -mx-2 flex items-start gap-2 rounded-lg px-2 py-1.5 text-start text-base",
              "over:film-state-hover press:film-state-press",
            )}
          >
            <ElbowIcon size={14} className="mt-1 text-fg-tertiary" />
            <span className="min-w-0 wrap-anywhere">
              {label}
              {detail && <span className="block text-sm text-fg-tertiary">{detail}</span>}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
}
