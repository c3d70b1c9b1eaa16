import { use, useMemo } from "react";
import type { MarkdownLinks } from "~/pages/ui/markdown-links.ts";
import { useRepositoryId } from "../live/data/repository-scope.tsx";
import { MentionChip } from "../editor/mention-chip.tsx";
import { looksLikePath } from "../live/log/path-texts.ts";
import { previewableFilePattern } from "~/pages/base/media-kinds.ts";
import { MessageFilesContext } from "../live/tabs/message-files-context.ts";

/** What the links, mentions and named files in the agent's words open. */
export function useMessageLinks(): MarkdownLinks {
  const { workspaceId, onOpen } = use(MessageFilesContext);
  const repositoryId = useRepositoryId(workspaceId);
  return useMemo(
    () => ({
      opens: (path, text) =>
        onOpen && path && text === undefined && previewableFilePattern.test(path)
          ? { open: () => onOpen(path) }
          : undefined,
      mention: (mention) => <MentionChip mention={mention} repositoryId={repositoryId} />,
      code: (text, otherwise) => {
        if (!looksLikePath(text)) return undefined;
        const label = text.replace(/\/+$/, "").split("/").at(-1) || text;
        return (
          <MentionChip
            mention={{ kind: "file", label, ref: text }}
            repositoryId={repositoryId}
            otherwise={otherwise}
          />
        );
      },
    }),
    [onOpen, repositoryId],
  );
}
