/*
 * Lists a repository's apps by reading its file tree on each call, so an app has no record besides
 * its files. The path goes from the root to one folder, then to a manifest in each child, which is
 * parsed leniently.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { AppService } from "~/packages/api/gen/zumo/app/v1/app_pb.ts";
import type { Cloud } from "../cloud.ts";
import { contentOf } from "../files/contents.ts";
import { repositoryFor } from "../files/repositories.ts";
import { childNamed, childrenOf, treeAt } from "../files/tree.ts";

/** Apps are the folders under "apps" that hold a manifest. */
export function appService(cloud: Cloud): ServiceImpl<typeof AppService> {
  return {
    listApps({ workspaceId, repositoryId }, context) {
      const { repository } = repositoryFor(cloud, context, { workspaceId, repoId: repositoryId });
      const tree = treeAt(repository);
      const apps = childNamed(tree, repository.rootId, "apps");
      return {
        apps: (apps ? childrenOf(tree, apps.id) : []).flatMap((folder) => {
          const manifest = contentOf(cloud, childNamed(tree, folder.id, "zumo-app.json"));
          const facts = manifest && parsed(manifest.toString());
          // A missing or unreadable manifest leaves its folder out: flatMap drops the empty array,
          // and the other apps are still listed.
          if (!facts) return [];
          const name = typeof facts["name"] === "string" ? facts["name"] : folder.name;
          const icon = typeof facts["icon"] === "string" ? facts["icon"] : "";
          return [{ id: folder.id, name, icon, folder: `apps/${folder.name}` }];
        }),
      };
    },
  };
}

function parsed(text: string): Readonly<Record<string, unknown>> | undefined {
  try {
    const value = JSON.parse(text) as unknown;
    // JSON null has the type "object" too, hence the second check. An array passes, but has no
    // name, so the folder's name is used.
    return typeof value === "object" && value !== null ? (value as Record<string, unknown>) : undefined;
  } catch {
    return undefined;
  }
}
