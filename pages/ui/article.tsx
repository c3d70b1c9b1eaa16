import type { ReactNode } from "react";
import "./article.css";

/** The type of long texts to read. */
export function ArticleProse({ children }: { readonly children: ReactNode }) {
  return <div className="article">{children}</div>;
}

/** A page of the site that is one long text. */
export function ArticleMain({ children }: { readonly children: ReactNode }) {
  return (
    <main id="main-content" className="mx-auto w-9/10 max-w-3xl grow py-12 md:py-20">
      <ArticleProse>{children}</ArticleProse>
    </main>
  );
}
