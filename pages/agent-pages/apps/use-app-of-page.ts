import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import type { App } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { withoutSlash } from "~/pages/base/workspace-path.ts";
import { useApps } from "./apps.ts";

interface AppPage {
  readonly workspaceId: string;
  readonly repositoryId: string;
  readonly path: string;
  readonly revisionId: string;
}

/** The app that a page belongs to; nothing for a page that people don't keep as one. */
export function useAppOfPage({ workspaceId, repositoryId, path, revisionId }: AppPage): App | undefined {
  const page = withoutSlash(path);
  const isInApps = page.startsWith("apps/");
  const { data: apps } = useApps(workspaceId, repositoryId, isInApps);
  const app = apps?.find(({ archivedAt, folder }) => !archivedAt && page.startsWith(`${folder}/`));
  // The list is read again when the app isn't in it yet, and with each new version, which may bring another icon.
  const client = useQueryClient();
  const isMissing = apps !== undefined && !app;
  const known = useRef({ revisionId, wasMissing: false });
  useEffect(() => {
    const { current } = known;
    const isNew = revisionId !== current.revisionId;
    if (!isInApps || !(isNew || (isMissing && !current.wasMissing))) return;
    known.current = { revisionId, wasMissing: current.wasMissing || isMissing };
    void client.invalidateQueries({ queryKey: queryKeys.apps(workspaceId, repositoryId) });
  }, [client, workspaceId, repositoryId, isInApps, isMissing, revisionId]);
  return app;
}
