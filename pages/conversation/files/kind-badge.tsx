import { isPagedDocumentName } from "~/pages/repositories/document-kinds.ts";
import { chipVariants } from "~/pages/ui/chip.tsx";

/** What kind of file a picture stands for, in its corner. */
export function KindBadge({ children }: { readonly children: string }) {
  return (
    <span
      data-kind-badge
      className={chipVariants({
        variant: "on-media",
        className: "pointer-events-none absolute start-1.5 bottom-1.5",
      })}
    >
      {children}
    </span>
  );
}

/** For what is shown page by page, whose picture alone wouldn't tell. */
export function officeBadgeOf(name: string): string | undefined {
  return isPagedDocumentName(name) ? extensionBadgeText(name) : undefined;
}

export function extensionBadgeText(name: string): string {
  return /\.([a-z\d]{1,5})$/i.exec(name)?.[1]?.toUpperCase() ?? "FILE";
}
