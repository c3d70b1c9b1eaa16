import { cn } from "~/pages/ui/class-names.ts";
import { DocumentIcon, FolderIcon, iconSize } from "~/pages/ui/icons.tsx";

interface FileListProps {
  /** A folder's name ends with a slash. */
  readonly files: readonly string[];
  readonly className?: string;
}

export function FileList({ files, className }: FileListProps) {
  return (
    <ul className={cn("grid gap-1 text-sm", className)}>
      {files.map((name) => {
        const Icon = name.endsWith("/") ? FolderIcon : DocumentIcon;
        return (
          <li key={name} className="flex min-h-9 items-center gap-3 rounded-lg bg-card px-3 shadow-ui-edge">
            <Icon size={iconSize.md} aria-hidden className="text-fg-tertiary" />
            {name}
          </li>
        );
      })}
    </ul>
  );
}
