import { billingWay } from "~/pages/base/ways.ts";
import { errorText, isQuotaExhausted } from "~/pages/repositories/errors.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { useDebouncedValue } from "~/pages/ui/hooks.ts";
import { Notice } from "~/pages/ui/notice.tsx";
import { useFinder, useFinderNow } from "./finder-context.ts";
import { SavingNotice } from "./saving-notice.tsx";

const longUploadMs = 1500;

/** What the Finder has to say, in strips above its files. */
export function FinderNotices() {
  const changeError = useFinder((finder) => finder.error);
  const error = useFinder(({ shown }) => changeError ?? shown.error);
  const failure = useFinder((finder) => finder.failure);
  const isAsking = useFinder(({ commands }) => commands.dialog !== undefined);
  const notice = useFinder((finder) => finder.notice);
  const saves = useFinder((finder) => finder.saves.saves);
  const isUploading = useFinder(({ uploads }) => uploads.busy);
  const progress = useFinder(({ uploads }) => uploads.progress);
  const now = useFinderNow();
  // An upload that is over in a moment shows no notice, which would move the files down and up again.
  const isLong = useDebouncedValue(isUploading, longUploadMs, false);
  return (
    <>
      {(error || failure) && !isAsking ? (
        <ErrorNotice
          variant="strip"
          way={isQuotaExhausted(changeError) ? billingWay : undefined}
          retry={() => now().retry()}
          retryLabel="Refresh"
        >
          {error ? errorText(error) : failure}
        </ErrorNotice>
      ) : null}
      <Notice onDismiss={() => now().tell("")}>{notice}</Notice>
      <Notice quiet>{isUploading && isLong && progress}</Notice>
      <SavingNotice saves={saves} />
    </>
  );
}
