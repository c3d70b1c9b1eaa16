import type { RepositorySource } from "~/pages/repositories/branches.ts";
import type { FileEntry } from "~/pages/repositories/file-entry.ts";

/** What every preview of a file is given. */
export interface PreviewProps {
  readonly file: FileEntry;
  readonly source: RepositorySource;
  /** Shows what the file was written in, not what it draws. */
  readonly asCode?: boolean | undefined;
  /** It is a quick look, which Space closes. */
  readonly isPeek?: boolean | undefined;
  /** Goes to the file before or after, where there is a row of them. */
  readonly onStep?: ((by: 1 | -1) => void) | undefined;
}
