/*
 * Shows one of three things for a sign-out that the Mac's stream reports: the error, a text about
 * changes that stay behind, or a spinner with the progress. The order of the checks decides, so an
 * error hides the other two and kept hides the progress. With no sign-out reported it renders
 * nothing.
 */
import type { LocalSignOut } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { useThisMacStream } from "~/pages/base/this-mac-stream.ts";
import { isMacPlatform } from "~/pages/platform/media.ts";
import { Spinner } from "~/pages/ui/button.tsx";
import { ErrorNotice } from "~/pages/ui/error-notice.tsx";

/** What still happens with this Mac's drive after a sign-out. */
export function DriveSignOutStatus() {
  const { mac } = useThisMacStream(isMacPlatform);
  const signOut = mac?.signOut;
  if (!signOut) return null;
  if (signOut.error) return <ErrorNotice variant="banner">{signOut.error}</ErrorNotice>;
  if (signOut.kept) return <p className="text-center text-sm text-fg-secondary">{keptText(signOut)}</p>;
  return (
    <p role="status" className="flex items-center justify-center gap-2 text-sm text-fg-secondary">
      <Spinner size="sm" />
      {progressText(signOut)}
    </p>
  );
}

function keptText({ pending, storageFull }: Pick<LocalSignOut, "pending" | "storageFull">): string {
  // The count is a bigint, so it has to be compared with 1n; a plain 1 is never strictly equal to
  // it. 1n gives "1 change stays on this Mac and uploads", 3n gives "3 changes stay on this Mac
  // and upload".
  const isOne = pending === 1n;
  const waiting = `${changes(pending)} ${isOne ? "stays" : "stay"} on this Mac and upload${isOne ? "s" : ""}`;
  if (storageFull)
    return pending
      ? `Your organization’s storage is full, so ${waiting} once you sign in again and there’s room.`
      : "Your organization’s storage is full, so any changes left on the Zumo drive upload once you sign in again and there’s room.";
  // 0n is falsy, so a count of zero gets the vaguer text instead of "0 changes".
  return pending
    ? `The Zumo drive’s sign-in ran out, so ${waiting} once you sign in again.`
    : "The Zumo drive’s sign-in ran out, so any changes left on it upload once you sign in again.";
}

function progressText({ ejecting, pending, failing }: LocalSignOut): string {
  // Comes before the count, since ejecting with 0n pending would otherwise read as still checking
  // the uploads.
  if (ejecting) return "Ejecting the Zumo drive…";
  if (!pending) return "Checking the Zumo drive’s uploads…";
  return failing
    ? `Uploads are waiting to retry, with ${changes(pending)} left before Zumo ejects the drive…`
    : `Uploading ${changes(pending)} from this Mac, then ejecting the Zumo drive…`;
}

function changes(count: bigint): string {
  return `${count} ${count === 1n ? "change" : "changes"}`;
}
