import type { ReactNode } from "react";
import { cn } from "~/pages/ui/class-names.ts";
import { ForwardIcon } from "~/pages/ui/icons.tsx";
import { StatusText } from "../rows/status-text.tsx";

interface ChatHeaderProps {
  /** Leads to what this conversation belongs to. */
  readonly path?: ReactNode;
  readonly title: string;
  readonly status?: ReactNode;
  /** The actions of the page. */
  readonly children?: ReactNode;
}

/** The bar over a conversation. */
export function ChatHeader({ path, title, status, children }: ChatHeaderProps) {
  return (
    <header className="work-chat-header flex h-(--bar-height) shrink-0 items-center gap-2 border-b border-line-subtle px-4">
      {path && (
        <nav aria-label="Where you are" className="flex min-w-0 items-center gap-2">
          {path}
          <ForwardIcon size={14} className="text-fg-tertiary" />
        </nav>
      )}
      <h1 className={cn("truncate text-row-title", path ? "max-w-1/2 shrink-0" : "min-w-0")}>{title}</h1>
      {/* Names make way for how the connection is. It is read out only in a place that was there before. */}
      <StatusText className="shrink-0 empty:sr-only">{status}</StatusText>
      <div className="flex flex-1 items-center justify-end gap-2">{children}</div>
    </header>
  );
}
