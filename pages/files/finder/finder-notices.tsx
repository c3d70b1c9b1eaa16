import { billingWay } from "~/pages/base/ways.ts";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";
import { Notice } from "~/pages/ui/notice.tsx";
import { errorText, isQuotaExhausted } from "../client/errors.ts";
import { useFinder } from "./finder-context.ts";
import { SavingNotice } from "./saving-notice.tsx";

/** What the Finder has to say, in strips above its files. */
export function FinderNotices() {
  const {
    error: changeError,
    failure,
    shown,
    commands,
    notice,
    saves,
    retry,
    tell,
  } = useFinder((whole) => whole);
  const error = changeError ?? shown.error;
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
      <SavingNotice saves={saves.saves} />
    </>
  );
}
