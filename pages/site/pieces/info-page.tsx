import type { ReactNode } from "react";
import { Lead, PageTitle } from "./headings.tsx";
import { SiteMain } from "./site-main.tsx";

interface InfoPageProps {
  readonly title: string;
  readonly description: string;
  readonly children: ReactNode;
}

/** A page that says one thing, and what one can do about it. */
export function InfoPage({ title, description, children }: InfoPageProps) {
  return (
    <SiteMain>
      <header className="flex flex-col items-center pt-12 pb-12 text-center md:pt-20">
        <PageTitle text={title} />
        <Lead className="mt-5 text-balance">{description}</Lead>
      </header>
      {children}
    </SiteMain>
  );
}
