/*
 * Gives legal texts a shared layout: LegalPage sets the title and date above its children, and
 * LegalSection puts a second-level heading over each part.
 */
import type { ReactNode } from "react";
import { ArticleMain } from "~/pages/ui/article.tsx";

/** Both texts are changed together, so they show one date. */
const legalLastUpdated = "November 18, 2026";

/**
 * The date isn't a prop, so changing the constant redates every page built on this.
 */
export function LegalPage({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <ArticleMain>
      <article>
        <header>
          <h1>{title}</h1>
          <p>Last updated {legalLastUpdated}</p>
        </header>
        {children}
      </article>
    </ArticleMain>
  );
}

/**
 * Its h2 sits directly under the page's h1.
 */
export function LegalSection({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section>
      <h2>{title}</h2>
      {children}
    </section>
  );
}
