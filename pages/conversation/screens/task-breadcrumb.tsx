import { Link } from "@tanstack/react-router";
import { useBotIdentity } from "~/pages/base/bot-identity.ts";

interface TaskBreadcrumbProps {
  readonly space?: { readonly id: string; readonly name: string } | undefined;
}

/** Leads back to the chat that a task belongs to. */
export function TaskBreadcrumb({ space }: TaskBreadcrumbProps) {
  const { name } = useBotIdentity();
  return (
    <Link
      to="/"
      search={{ space: space?.id }}
      className="truncate text-sm text-fg-secondary transition-colors over:text-fg"
    >
      {space?.name ?? name}
    </Link>
  );
}
