import { itemCountLimit } from "~/pages/repositories/count-items.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";

const kept = "They stay in Recently deleted for 7 days, where they can be restored.";
const keptOne = "It stays in Recently deleted for 7 days, where it can be restored.";

/** What people are asked before files go; the counts tell how much lies in each folder, once that is known. */
export function deleteQuestion(
  items: readonly Pick<FileEntry, "name" | "directory">[],
  counts: readonly number[] | undefined,
): { readonly title: string; readonly description: string } {
  const folders = items.filter(({ directory }) => directory);
  const isSingle = items.length === 1;
  const name = items[0]?.name ?? "";
  const title = isSingle ? `Delete ${name}` : `Delete ${items.length} items`;
  const full = folders.find((_, index) => (counts?.[index] ?? 0) >= itemCountLimit);
  if (full) {
    const description = `${full.name} holds too many items to delete at once. Delete some of the folders in it first.`;
    return { title, description };
  }
  const total = folders.length > 0 ? counts?.reduce((sum, count) => sum + count, 0) : 0;
  if (isSingle && folders.length === 0)
    return { title, description: `The file will be removed from Finder. ${keptOne}` };
  if (isSingle)
    return {
      title,
      description:
        total === 0
          ? `${name} will be removed from Finder. ${keptOne}`
          : `${name} will be removed from Finder, with ${countWords(total)} in it. ${kept}`,
    };
  const where = folders.length > 1 ? "their folders" : folders[0]?.name;
  return {
    title,
    description:
      total === 0
        ? `They will be removed from Finder. ${kept}`
        : `They will be removed from Finder, with ${countWords(total)} in ${where}. ${kept}`,
  };
}

function countWords(total: number | undefined): string {
  if (total === undefined) return "everything";
  return total === 1 ? "the one item" : `the ${total.toLocaleString()} items`;
}
