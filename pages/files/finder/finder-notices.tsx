import { billingWay } from "~/pages/base/ways.ts";
import { errorText, isQuotaExhausted } from "~/pages/repositories/errors.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import { Notice } from "~/pages/ui/notice.tsx";
import { useFinder } from "./finder-context.ts";
import { SavingNotice } from "./saving-notice.tsx";

const longUploadMs = 1500;

/** What the Finder has to say, in strips above its files. */
export function FinderNotices() {
  const {
    error: changeError,
    failure,
    shown,
    commands,
    notice,
    saves,
    uploads,
    retry,
    tell,
  } = useFinder((whole) => whole);
  const error = changeError ?? shown.error;
  // An upload that is over in a moment shows no notice, which would move the files down and up again.
  const isLong = useDebouncedValue(uploads.busy, longUploadMs, false);
  return (
    <>
      {(error || failure) && !commands.dialog ? (
        <ErrorNotice
          variant="strip"
          way={isQuotaExhausted(changeError) ? billingWay : undefined}
          retry={retry}
          retryLabel="Refresh"
        >
          {error ? errorText(error) : failure}
        </ErrorNotice>
      ) : null}
      {notice && <Notice onDismiss={() => tell("")}>{notice}</Notice>}
      {uploads.busy && isLong && <Notice>{uploads.progress}</Notice>}
      <SavingNotice saves={saves.saves} />
    </>
  );
}
