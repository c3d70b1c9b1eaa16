import { useRender } from "@base-ui/react/use-render";
import { Link } from "@tanstack/react-router";
import type { ComponentType, ReactElement, ReactNode } from "react";
import { Button, buttonVariants } from "./button.tsx";
import { cn } from "./class-names.ts";
import { iconSize } from "./icons.tsx";

type EmptyStateSize = "page" | "section" | "panel";

interface EmptyStateProps {
  readonly icon?: ComponentType<{ readonly size?: number | string }> | undefined;
  readonly title: ReactNode;
  readonly description?: ReactNode;
  readonly action?: EmptyStateAction | undefined;
  readonly size?: EmptyStateSize;
  readonly className?: string;
}

interface EmptyStateAction {
  readonly label: ReactNode;
  readonly onClick?: () => void;
  /** A link that takes the button's look. */
  readonly render?: ReactElement<Record<string, unknown>>;
}

/** A list or page with nothing in it yet. */
export function EmptyState({
  icon: Icon,
  title,
  description,
  action,
  size = "page",
  className,
}: EmptyStateProps) {
  const button = action && <ActionButton action={action} round={size === "page"} />;
  if (size === "panel") {
    return (
      <div className={cn("flex flex-wrap items-center gap-x-3 gap-y-2 text-xs text-fg-secondary", className)}>
        <p className="min-w-0 flex-1 wrap-anywhere">
          {title}
          {description !== undefined && <> {description}</>}
        </p>
        {button}
      </div>
    );
  }
  return (
    <div
      className={cn(
        "flex flex-col items-center justify-center py-12 text-center",
        size === "page" && "min-h-75",
        className,
      )}
    >
      {Icon && (
        <span className="mb-4 grid size-12 place-items-center rounded-xl bg-fill text-fg-secondary">
          <Icon size={iconSize.lg} />
        </span>
      )}
      <h2 className={cn("wrap-anywhere", size === "page" ? "text-base font-semibold" : "text-row-title")}>
        {title}
      </h2>
      {description !== undefined && (
        <p className="mt-1 max-w-96 text-sm text-balance wrap-anywhere text-fg-secondary">{description}</p>
      )}
      {button && <div className="mt-4">{button}</div>}
    </div>
  );
}

/** Shown where a screen needs an organization and none is chosen. */
export function ChooseOrganizationEmpty() {
  return (
    <EmptyState
      title="Choose an organization"
      description="Your sessions, spaces, and files live together in an organization."
      action={{ label: "Choose an organization →", render: <Link to="/workspaces" /> }}
    />
  );
}

interface ActionButtonProps {
  readonly action: EmptyStateAction;
  readonly round: boolean;
}

function ActionButton({ action, round }: ActionButtonProps) {
  const looks = { variant: "secondary", size: "sm", round } as const;
  const link = useRender({
    render: action.render ?? <span />,
    props: { className: buttonVariants(looks), onClick: action.onClick, children: action.label },
  });
  if (action.render) return link;
  return (
    <Button {...looks} onClick={() => action.onClick?.()}>
      {action.label}
    </Button>
  );
}
