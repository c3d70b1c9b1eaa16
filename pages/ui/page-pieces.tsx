import { Link } from "@tanstack/react-router";
import type { ReactNode } from "react";

interface PageHeadingProps {
  readonly title: ReactNode;
  readonly eyebrow?: ReactNode;
  readonly subtitle?: ReactNode;
  readonly description?: ReactNode;
  readonly leading?: ReactNode;
  readonly actions?: ReactNode;
}

export function PageHeading({ title, eyebrow, subtitle, description, leading, actions }: PageHeadingProps) {
  return (
    <header className="mb-8 flex flex-wrap items-center justify-between gap-x-4 gap-y-2 pointer-coarse:gap-y-3.5">
      <div className="flex min-w-0 items-center gap-3">
        {leading}
        <div className="min-w-0">
          {eyebrow !== undefined && <div className="mb-2 text-meta">{eyebrow}</div>}
          <h1 tabIndex={-1} className="text-page-title wrap-break-word outline-none">
            {title}
          </h1>
          {subtitle !== undefined && <div className="mt-1 text-meta">{subtitle}</div>}
        </div>
      </div>
      {/* Beside the title, the tall buttons of touch screens don't make the heading taller. */}
      {actions !== undefined && (
        <div className="flex items-center gap-2 pointer-coarse:-my-1.5">{actions}</div>
      )}
      {description !== undefined && (
        <div className="basis-full text-sm wrap-anywhere text-fg-secondary pointer-coarse:-mt-1.5">
          {description}
        </div>
      )}
    </header>
  );
}

interface DatedEntryProps {
  /** For machines: "2030-01-31". */
  readonly date: string;
  readonly dateLabel: string;
  readonly title: ReactNode;
  readonly slug: string;
  readonly summary: ReactNode;
  readonly children?: ReactNode;
}

/** One post in a list of them. */
export function DatedEntry({ date, dateLabel, title, slug, summary, children }: DatedEntryProps) {
  return (
    <article className="grid gap-6 border-t border-line py-10 md:grid-cols-[160px_1fr] md:gap-10">
      <time dateTime={date} className="text-sm text-fg-tertiary md:mt-1.5">
        {dateLabel}
      </time>
      <div className="min-w-0">
        <h2 className="text-3xl font-medium wrap-break-word">
          <Link to="/blog/$slug" params={{ slug }} className="transition-colors over:text-accent-fg">
            {title}
          </Link>
        </h2>
        <p className="mt-5 text-base/7 text-fg-secondary">{summary}</p>
        {children}
      </div>
    </article>
  );
}
