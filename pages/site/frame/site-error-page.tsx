import { useEffect } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { Lead, PageTitle } from "../pieces/headings.tsx";
import { SiteMain } from "../pieces/site-main.tsx";
import { MissingPartError } from "../site-page.ts";

/** Stands in the place of a page that couldn't be shown. The page before it is a step back, also without a network. */
export function SiteErrorPage({ error }: { readonly error: unknown }) {
  const isMissing = error instanceof MissingPartError;
  useEffect(() => {
    if (!isMissing) return console.error(error);
    // As a document, the page needs none of the scripts that are missing.
    if (navigator.onLine) return reload();
    window.addEventListener("online", reload);
    return () => window.removeEventListener("online", reload);
  }, [isMissing, error]);
  return (
    <SiteMain>
      <div role="alert" className="grid justify-items-center gap-7 py-24 text-center">
        <PageTitle text={isMissing ? "This page isn’t here yet" : "Something went wrong"} />
        <Lead>
          {isMissing ? "Check your connection. The page opens once it is back." : "Reload to try again."}
        </Lead>
        <Button size="lg" onClick={reload}>
          Reload
        </Button>
      </div>
    </SiteMain>
  );
}

function reload(): void {
  window.location.reload();
}
