/*
 * Gives documentation articles a common frame: a header with the title and an optional lead, then
 * sections whose headings can be linked to.
 */
import type { ReactNode } from "react";
import { docsSectionAnchor } from "./docs-pages.ts";

interface DocsArticleProps {
  readonly title: string;
  readonly lead?: string;
  readonly children: ReactNode;
}

export function DocsArticle({ title, lead, children }: DocsArticleProps) {
  return (
    <article>
      <header>
        <p className="mb-3 font-mono text-xs tracking-widest text-fg-tertiary uppercase">Get started</p>
        <h1>{title}</h1>
        {lead !== undefined && <p>{lead}</p>}
      </header>
      {children}
    </article>
  );
}

interface DocsSectionProps {
  readonly title: string;
  /** For a section that other pages link to by a name of its own. */
  readonly id?: string;
  readonly children: ReactNode;
}

/**
 * Without an id, "Start here" gets "start-here", by the same function that builds the links in the
 * section list. The scroll margin leaves room above a heading that a link jumps to.
 */
export function DocsSection({ title, id = docsSectionAnchor(title), children }: DocsSectionProps) {
  return (
    <section>
      <h2 id={id} className="scroll-mt-48 md:scroll-mt-28">
        {title}
      </h2>
      {children}
    </section>
  );
}
