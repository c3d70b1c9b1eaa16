import { use, useMemo } from "react";
import { previewableFilePattern } from "~/pages/base/media-kinds.ts";
import { MentionChip } from "~/pages/message-editor/mention-chip.tsx";
import { useScopedRepositoryId } from "~/pages/threads/data/repository-scope.tsx";
import { looksLikePath } from "~/pages/threads/log/path-texts.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import type { MarkdownLinks } from "~/pages/ui/markdown-links.ts";

/** What is still being written comes after all that is logged. */
const unlogged = 2n ** 64n;

/** What the links, mentions and named files open in the agent's words of an entry of the log. */
export function useMessageLinks(seq = unlogged): MarkdownLinks {
  const { onOpen, isMade } = use(MessageFilesContext);
  const repositoryId = useScopedRepositoryId();
  return useMemo(() => {
    // What a task made opens among its results, also when the file is gone.
    const resultOf = (path: string) =>
      onOpen && isMade?.(path, seq) ? { open: (from: Element) => onOpen(path, from, seq) } : undefined;
    return {
      opens(path, text) {
        if (!path) return undefined;
        const result = resultOf(path);
        if (result || !onOpen || text !== undefined || !previewableFilePattern.test(path)) return result;
        return { open: (from) => onOpen(path, from, seq) };
      },
      mention: (mention) => (
        <MentionChip
          mention={mention}
          repositoryId={repositoryId}
          target={mention.kind === "file" ? resultOf(mention.ref) : undefined}
        />
      ),
      code: (text, otherwise) => {
        if (!looksLikePath(text)) return undefined;
        const label = text.split("/").findLast(Boolean) ?? text;
        return (
          <MentionChip
            mention={{ kind: "file", label, ref: text }}
            repositoryId={repositoryId}
            otherwise={otherwise}
          />
        );
      },
    };
  }, [onOpen, isMade, seq, repositoryId]);
}
