/*
 * Gives a failed route a full-page notice with two ways out: reloading the document, or a link to
 * the home address. router.ts sets it as the default error component for the app's routes.
 */
import { Link, type ErrorComponentProps } from "@tanstack/react-router";
import { useEffect } from "react";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";

/** Stands in a route's place when it failed to load or to render. */
export function RouteErrorPage({ error }: Pick<ErrorComponentProps, "error">) {
  // Keyed on the error, so drawing the notice again doesn't log the same one twice.
  useEffect(() => console.error(error), [error]);
  return (
    <ErrorNotice
      variant="page"
      className="min-h-dvh in-data-framed:min-h-full"
      title="Something went wrong"
      action={
        <>
          <Button round onClick={() => window.location.reload()}>
            Reload
          </Button>
          <Button round variant="secondary" render={<Link to="/" search={{}} />}>
            Back to Chat
          </Button>
        </>
      }
    >
      Reload to try again, or go back to Chat.
    </ErrorNotice>
  );
}
