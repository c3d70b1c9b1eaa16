import type { ReactNode } from "react";
import { PageTitle } from "../pieces/headings.tsx";
import { SiteMain } from "../pieces/site-main.tsx";

/** Posts or changes under one title, the newest first. */
export function EntryList({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <SiteMain className="max-w-5xl">
      <PageTitle text={title} className="pt-12 pb-12 md:pt-20" />
      {children}
    </SiteMain>
  );
}
