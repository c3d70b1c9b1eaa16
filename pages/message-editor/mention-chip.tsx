import { useQuery } from "@tanstack/react-query";
import { type ReactNode, use } from "react";
import { AppIcon } from "~/pages/agent-pages/apps/app-icon.tsx";
import { useApps } from "~/pages/agent-pages/apps/apps.ts";
import { formatMentionLink, type MentionLink } from "~/pages/base/mentions.ts";
import { normalizeWorkspacePath } from "~/pages/base/workspace-path.ts";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { MentionFilePicture } from "./mention-file-picture.tsx";
import { mentionFileQuery } from "./mention-file.ts";
import "~/pages/ui/mentions.css";

interface MentionChipProps {
  readonly mention: MentionLink;
  readonly repositoryId: string;
  /** Shown in place of a file that isn't there. */
  readonly otherwise?: ReactNode;
  /** Opens the mention in its own way. */
  readonly target?: { readonly open: (chip: Element) => void } | undefined;
}

interface MentionChipViewProps extends MentionChipProps {
  readonly workspaceId: string;
  readonly onOpen?: ((path: string, from: Element) => void) | undefined;
  readonly onOpenFolder?: ((path: string) => void) | undefined;
}

/** A mention in a message that was sent. */
export function MentionChip(props: MentionChipProps) {
  return <MentionChipView {...use(MessageFilesContext)} {...props} />;
}

function MentionChipView({
  mention,
  workspaceId,
  repositoryId,
  onOpen,
  onOpenFolder,
  otherwise,
  target,
}: MentionChipViewProps) {
  const { kind, label, ref } = mention;
  const isFile = kind === "file";
  const query = mentionFileQuery({ workspaceId, repoId: repositoryId }, ref);
  const file = useQuery({ ...query, enabled: isFile && query.enabled });
  if (isFile && otherwise !== undefined && !file.data) return otherwise;
  if (isFile && file.isError && !target) return label;

  const path = normalizeWorkspacePath(ref);
  const open = file.data?.isFolder ? onOpenFolder : onOpen;
  const act = target ? target.open : isFile && open && ((from: Element) => open(path, from));
  const attributes = {
    className: "work-mention",
    "data-kind": kind,
    "data-mention": formatMentionLink(mention),
  };
  const content = <ChipContent mention={mention} workspaceId={workspaceId} repositoryId={repositoryId} />;
  if (!act) {
    return (
      <span {...attributes} {...(kind === "skill" && { "data-skill": ref })}>
        {content}
      </span>
    );
  }
  return (
    <button
      type="button"
      aria-label={`Open ${label}`}
      {...attributes}
      onClick={({ currentTarget }) => act(currentTarget)}
    >
      {content}
    </button>
  );
}

type ChipContentProps = Pick<MentionChipViewProps, "mention" | "workspaceId" | "repositoryId">;

function ChipContent({ mention: { kind, label, ref }, workspaceId, repositoryId }: ChipContentProps) {
  const { data: apps } = useApps(workspaceId, repositoryId, kind === "app");
  switch (kind) {
    case "skill":
      return (
        <>
          <span className="work-mention-slash">/</span>
          {ref}
        </>
      );
    case "app":
      return (
        <>
          <AppIcon id={ref} icon={apps?.find(({ id }) => id === ref)?.icon ?? ""} />
          {label}
        </>
      );
    case "file":
      return (
        <>
          <MentionFilePicture workspaceId={workspaceId} repositoryId={repositoryId} path={ref} />
          {label}
        </>
      );
    default:
      return kind satisfies never;
  }
}
