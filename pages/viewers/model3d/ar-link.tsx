import type { ComponentProps } from "react";
import { apiUrl } from "~/pages/platform/media.ts";
import type { PublishedAs } from "~/pages/repositories/revisions/published-as.ts";
import { usePublishedFile } from "~/pages/repositories/revisions/published-file.ts";
import { ArIcon } from "~/pages/ui/icons.tsx";

/** Whether the browser opens such links in the person's own room. */
export function opensInRoom(): boolean {
  return document.createElement("a").relList.supports("ar");
}

interface TaskOutputArLinkProps extends Omit<ComponentProps<"a">, "href" | "rel" | "children"> {
  readonly workspaceId: string;
  /** The copy of a 3D model that is made for rooms, as it was when its run ended. */
  readonly published: PublishedAs | undefined;
}

/** Leads to the copy only where it can be looked at. */
export function TaskOutputArLink({ workspaceId, published, ...rest }: TaskOutputArLinkProps) {
  const { file } = usePublishedFile(workspaceId, published, { enabled: opensInRoom() });
  return opensInRoom() && file ? <ArLink href={apiUrl(file.url).href} {...rest} /> : null;
}

export function ArLink(props: ComponentProps<"a">) {
  return (
    <a rel="ar" {...props}>
      <ArIcon aria-hidden />
      View in AR
    </a>
  );
}
