import { useQuery } from "@tanstack/react-query";
import type { RepositorySource } from "~/pages/repositories/branches.ts";
import { itemCountLimit } from "~/pages/repositories/count-items.ts";
import { errorText } from "~/pages/repositories/errors.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";
import { itemCountsQuery } from "~/pages/repositories/queries.ts";
import { ConfirmDialog } from "~/pages/ui/confirm-dialog.tsx";
import { deleteQuestion } from "./delete-question.ts";

interface DeleteFilesDialogProps {
  readonly open: boolean;
  readonly source: RepositorySource | undefined;
  readonly items: readonly FileEntry[];
  readonly busy: boolean;
  readonly error: unknown;
  readonly onClose: () => void;
  readonly onConfirm: () => void;
}

/** Asks before files are deleted, and says what goes with them. */
export function DeleteFilesDialog(props: DeleteFilesDialogProps) {
  const { open, source, items, busy, error, onClose, onConfirm } = props;
  const folders = items.filter(({ directory }) => directory);
  const { data: counts } = useQuery(
    itemCountsQuery(
      open ? source : undefined,
      folders.map(({ path }) => path),
    ),
  );
  const isTooMuch = counts?.some((count) => count >= itemCountLimit) ?? false;
  return (
    <ConfirmDialog
      open={open}
      onOpenChange={(next) => !next && onClose()}
      {...deleteQuestion(items, counts)}
      action="Delete"
      ready={!isTooMuch}
      pending={busy}
      error={error ? errorText(error) : undefined}
      onConfirm={onConfirm}
    />
  );
}
