import type { ReactNode } from "react";
import { BrandLogoLink } from "./brand-logo-link.tsx";
import { cardVariants } from "./card-variants.ts";
import { cn } from "./class-names.ts";

interface EntryPageProps {
  readonly busy?: boolean;
  /** Small links and buttons at the top, across from the logo. */
  readonly actions?: ReactNode;
  readonly children: ReactNode;
}

/**
 * A page outside the work shell: the logo at the top and what the person has to do in the middle. Where the shell is
 * there already, as while a page in it loads, only the middle shows.
 */
export function EntryPage({ busy, actions, children }: EntryPageProps) {
  return (
    <div aria-busy={busy} className="flex min-h-dvh flex-col bg-canvas in-data-framed:min-h-full">
      <header className="titlebar-drag in-data-framed:hidden flex h-20 shrink-0 items-center justify-between gap-4 px-6 pt-6">
        <BrandLogoLink />
        {actions && <div className="flex items-center gap-1">{actions}</div>}
      </header>
      <main className="flex flex-1 flex-col items-center justify-center px-4 pt-8 pb-28 wrap-anywhere">
        {children}
      </main>
    </div>
  );
}

type EntryScreenProps = Omit<EntryPageProps, "busy"> & {
  readonly title: string;
  readonly text?: ReactNode;
};

/** The entry page with its one card: a heading, a sentence and the screen's controls. */
export function EntryScreen({ title, text, actions, children }: EntryScreenProps) {
  return (
    <EntryPage actions={actions}>
      <section className={cn(cardVariants({ surface: "card" }), "flex w-full max-w-100 flex-col gap-6 p-8")}>
        <header className="flex flex-col gap-2 text-center">
          <h1 className="text-2xl font-semibold text-balance">{title}</h1>
          {text && <p className="text-sm text-pretty text-fg-secondary">{text}</p>}
        </header>
        {children}
      </section>
    </EntryPage>
  );
}
