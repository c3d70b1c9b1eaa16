import type { ComponentProps, ReactNode } from "react";
import { Avatar } from "./avatar.tsx";
import { classVariants } from "./button.tsx";
import { cn } from "./class-names.ts";
import { CheckIcon } from "./icons.tsx";
import { StateGlyph, type TaskState } from "./state-glyph.tsx";

/** A row of a list that can be pressed, chosen or current. */
export const listRowVariants = classVariants(
  cn(
    "flex w-full items-center rounded-lg text-start transition-colors over:bg-state-hover data-popup-open:bg-state-hover",
    "chosen:bg-state-selected aria-[current=page]:text-fg",
  ),
  {
    variants: {
      size: {
        compact: "h-7 gap-2 px-2 text-xs",
        default: "min-h-(--row-height) gap-2 px-2 text-sm",
        large: "min-h-11 gap-3 px-3 text-sm",
      },
      twoLine: { true: "py-1.5" },
    },
    defaultVariants: { size: "default" },
  },
);

interface ListRowTextProps {
  readonly children: ReactNode;
  readonly detail?: ReactNode;
}

/** A row's words. In a row marked as two-line they wrap, and the detail takes a line of its own. */
export function ListRowText({ children, detail }: ListRowTextProps) {
  return (
    <span className="min-w-0 flex-1 truncate in-data-two-line:wrap-anywhere in-data-two-line:whitespace-normal">
      {children}
      {detail !== undefined && (
        <span className="ms-1.5 text-fg-tertiary in-data-two-line:ms-0 in-data-two-line:block in-data-two-line:text-meta">
          {detail}
        </span>
      )}
    </span>
  );
}

/** A short fact at the end of a row. */
export function ListRowMeta({ children }: { readonly children: ReactNode }) {
  return <span className="shrink-0 text-meta tabular-nums">{children}</span>;
}

interface CheckRowProps extends ComponentProps<"button"> {
  readonly checked: boolean;
  readonly onCheckedChange: (checked: boolean) => void;
  readonly twoLine?: boolean;
}

export function CheckRow({
  checked,
  onCheckedChange,
  twoLine = false,
  className,
  children,
  ...rest
}: CheckRowProps) {
  return (
    <button
      type="button"
      // oxlint-disable-next-line jsx-a11y/prefer-tag-over-role -- an input can't hold the row's words
      role="checkbox"
      aria-checked={checked}
      data-two-line={twoLine || undefined}
      onClick={() => onCheckedChange(!checked)}
      className={cn(listRowVariants({ twoLine: twoLine || undefined }), "cursor-pointer", className)}
      {...rest}
    >
      <span
        aria-hidden
        className={cn(
          "grid size-4 shrink-0 place-items-center rounded-sm text-white transition-colors",
          checked ? "bg-accent" : "bg-field shadow-[inset_0_0_0_1px_var(--ui-line-strong)]",
        )}
      >
        <CheckIcon
          className={cn("size-3 transition-[scale,opacity]", checked ? "opacity-100" : "scale-60 opacity-0")}
        />
      </span>
      {children}
    </button>
  );
}

interface StateRowProps {
  readonly state: TaskState;
  readonly children: ReactNode;
}

/** Lines of text after the glyph of a state. */
export function StateRow({ state, children }: StateRowProps) {
  return (
    <div data-state={state} className="flex items-start gap-1">
      <span className="flex h-6 w-4 shrink-0 items-center">
        <StateGlyph state={state} label={false} />
      </span>
      <div className="flex min-w-0 flex-1 flex-col gap-2">{children}</div>
    </div>
  );
}

export function StepList({ children }: { readonly children: ReactNode }) {
  return <ol className="m-0 list-none p-0">{children}</ol>;
}

interface StepRowProps {
  readonly state: TaskState;
  /** How much of the step is done, from 0 to 1. */
  readonly progress?: number | undefined;
  /** The step's number, in place of its glyph. */
  readonly n?: number | undefined;
  readonly title: ReactNode;
  readonly detail?: ReactNode;
  readonly end?: ReactNode;
  readonly as?: "li" | "div";
}

export function StepRow({ state, progress, n, title, detail, end, as: Element = "li" }: StepRowProps) {
  const isQuiet = state === "queued" || state === "skipped";
  return (
    <Element
      data-state={state}
      className={cn(
        "flex min-h-8 items-center gap-2 rounded-lg px-2 text-sm transition-colors duration-base",
        state === "needs" && "bg-warning-tint",
      )}
    >
      {n === undefined ? (
        <StateGlyph state={state} progress={progress} />
      ) : (
        <span className="w-4 shrink-0 text-center text-xs font-medium text-fg-tertiary tabular-nums">
          {n}
        </span>
      )}
      <span className="flex min-w-0 flex-1 items-baseline">
        <span className={cn("truncate font-medium", isQuiet && "text-fg-secondary")}>{title}</span>
        {detail !== undefined && (
          <>
            <span aria-hidden className="mx-1.5 text-fg-secondary">
              ·
            </span>
            {/* By itself, so that words which shimmer are cut at their end and not left out. */}
            <span className="min-w-0 flex-1 truncate text-fg-secondary">{detail}</span>
          </>
        )}
      </span>
      {end !== undefined && (
        <span className="flex min-h-6 shrink-0 items-center text-meta tabular-nums">{end}</span>
      )}
    </Element>
  );
}

interface PersonRowProps {
  readonly name?: string | undefined;
  readonly email?: string | undefined;
  readonly note?: ReactNode;
  readonly imageId?: string | undefined;
  readonly detail?: ReactNode;
  /** What can be done about the person. */
  readonly children?: ReactNode;
}

/** One of a list of people. */
export function PersonRow({ name, email, note, imageId, detail, children }: PersonRowProps) {
  return (
    <li className="flex items-center gap-3 border-b border-line-subtle p-4 text-sm last:border-b-0">
      <Avatar name={name || email || ""} imageId={imageId} />
      <div className="min-w-0 flex-1">
        {name ? (
          <div className="truncate text-row-title">{name}</div>
        ) : (
          email && <EmailAddress email={email} className="text-row-title" />
        )}
        {name && email && (
          <div className="flex flex-wrap gap-x-1 text-meta">
            <EmailAddress email={email} after={note === undefined ? "" : " ·"} />
            {note}
          </div>
        )}
        {detail !== undefined && <div className="mt-1 text-meta">{detail}</div>}
      </div>
      {children !== undefined && <div className="flex shrink-0 items-center gap-2">{children}</div>}
    </li>
  );
}

interface EmailAddressProps {
  readonly email: string;
  readonly after?: string;
  readonly className?: string;
}

/** Both halves shorten on their own, so that a long address still shows whose it is and where. */
function EmailAddress({ email, after = "", className }: EmailAddressProps) {
  const at = email.lastIndexOf("@");
  const [local, domain] = at < 0 ? [email, ""] : [email.slice(0, at), email.slice(at)];
  return (
    <span className={cn("flex max-w-full flex-wrap", className)}>
      <span className="truncate">{local}</span>
      <span className="truncate whitespace-pre">{domain + after}</span>
    </span>
  );
}
