import { errorText } from "~/pages/repositories/errors.ts";
import type { SaveFiles } from "~/pages/repositories/use-save-files.ts";
import { Button } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { CloseButton } from "~/pages/ui/icon-button.tsx";
import { Notice } from "~/pages/ui/notice.tsx";

/** How a save goes, until the first bytes come, and when it fails. */
export function SavingNotice({ saves: { saving, again, dismiss } }: { readonly saves: SaveFiles }) {
  const close = <CloseButton size="xs" label="Dismiss file notice" onClick={dismiss} />;
  if (saving?.state === "preparing")
    return (
      <Notice pending actions={close}>
        Preparing {saving.label} for download…
      </Notice>
    );
  if (saving?.state !== "failed") return null;
  return (
    <ErrorNotice
      variant="strip"
      action={
        <>
          <Button variant="secondary" size="xs" onClick={again}>
            Try again
          </Button>
          {close}
        </>
      }
    >
      {errorText(saving.error)}
    </ErrorNotice>
  );
}
