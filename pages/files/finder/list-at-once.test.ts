import { create } from "@bufbuild/protobuf";
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { NodeKind, type ZmfsNode, ZmfsNodeSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { toFileEntry } from "~/pages/repositories/file-entry.ts";
import { listAtOnce } from "./list-at-once.ts";

const nodes: Readonly<Record<string, ZmfsNode>> = {
  "/Docs": node("docs", "root", "Docs", NodeKind.DIRECTORY),
  "/Film": node("film", "root", "Film", NodeKind.DIRECTORY),
  "/a.md": node("a", "root", "a.md"),
  "/b.md": node("b", "root", "b.md"),
  "/Docs/c.md": node("c", "docs", "c.md"),
};

function node(nodeId: string, parentNodeId: string, name: string, kind = NodeKind.FILE): ZmfsNode {
  return create(ZmfsNodeSchema, { nodeId, parentNodeId, name, kind });
}

test.each([
  ["a new name", { from: "/a.md", to: "/z.md" }, ["/Docs", "/Film", "/z.md", "/b.md"], ["/Docs/c.md"]],
  [
    "a file that has moved into a folder that is listed",
    { from: "/a.md", to: "/Docs/a.md" },
    ["/Docs", "/Film", "/b.md"],
    ["/Docs/c.md", "/Docs/a.md"],
  ],
  [
    "one that has moved out of sight",
    { from: "/a.md", to: "/Film/a.md" },
    ["/Docs", "/Film", "/b.md"],
    ["/Docs/c.md"],
  ],
  ["one that is deleted", { from: "/Docs/c.md" }, ["/Docs", "/Film", "/a.md", "/b.md"], []],
])("the listings know at once of %s", async (_, change, top, docs) => {
  const cache = new QueryClient();
  for (const [folder, id] of [
    ["/", "root"],
    ["/Docs", "docs"],
  ] as const) {
    const inside = Object.entries(nodes).filter(([, { parentNodeId }]) => parentNodeId === id);
    const files = inside.map(([path, own]) => toFileEntry("w", path, own));
    cache.setQueryData(queryKeys.files("w", folder, false, "zmfs:r"), {
      pages: [{ files, nextPageToken: "", node: id, revision: "1" }],
      pageParams: [""],
    });
  }
  await listAtOnce(cache, { workspaceId: "w", repoId: "r" }, [change]);
  const listed = (folder: string) => {
    const data = cache.getQueryData<{
      readonly pages: readonly { readonly files: readonly { path: string }[] }[];
    }>(queryKeys.files("w", folder, false, "zmfs:r"));
    return data!.pages.flatMap(({ files }) => files.map(({ path }) => path));
  };
  expect([listed("/"), listed("/Docs")]).toEqual([top, docs]);
});
