import type { ReactNode } from "react";
import { Lead, PageTitle } from "./headings.tsx";
import { ArrowLink } from "./links.tsx";
import { SiteMain } from "./site-main.tsx";

interface InfoPageProps {
  readonly title: string;
  readonly description: string;
  /** Without it, the page says that there is nothing to tell yet. */
  readonly children?: ReactNode;
}

/** A page that says one thing, and what one can do about it. */
export function InfoPage({ title, description, children }: InfoPageProps) {
  return (
    <SiteMain>
      <header className="flex flex-col items-center pt-12 pb-12 text-center md:pt-20">
        <PageTitle text={title} />
        <Lead className="mt-5 text-balance">{description}</Lead>
      </header>
      {children ?? <ComingSoon />}
    </SiteMain>
  );
}

export function ComingSoon() {
  return (
    <section aria-label="Page status" className="grid justify-items-center gap-4 text-center">
      <p className="font-mono text-xs tracking-widest text-fg-tertiary uppercase">Coming soon</p>
      <Lead>We’re putting the details together. Check back here for more.</Lead>
      <ArrowLink to="/">Explore Zumo</ArrowLink>
    </section>
  );
}
