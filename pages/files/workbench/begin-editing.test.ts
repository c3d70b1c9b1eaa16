import "~/pages/api/testing/engine.ts";
import { QueryClient } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { fileQuery } from "~/pages/repositories/queries.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { putFile } from "~/stand-ins/cloud/files/put-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import { previewTextQuery } from "../preview/preview-queries.ts";
import { beginWithShownText } from "./begin-editing.ts";
import { documentQuery } from "./use-document-edit.ts";

const running = testCloud();

test.each([
  ["a whole text", Buffer.from("Café"), "Café"],
  ["one whose mark of encoding doesn't show", Buffer.from("\uFEFFCafé"), undefined],
  ["one in another encoding", Buffer.from("Café", "latin1"), undefined],
])("%s: editing begins with what shows only if saving that loses nothing", async (_name, bytes, begun) => {
  const source = await openFiles(running.origin);
  const { people, repositories } = running.cloud.state;
  const repository = repositories.find(({ id }) => id === source.repository.repoId)!;
  putFile(running.cloud, repository, "Guests.csv", bytes, { personId: people[0]!.id });
  const cache = new QueryClient();
  const file = await cache.fetchQuery(fileQuery(source, "/Guests.csv"));
  expect(await cache.fetchQuery(previewTextQuery(source, file))).toMatch(/^Caf/);
  const { queryKey } = documentQuery(source, file.path);
  // Of an earlier look into the editor.
  cache.setQueryData(queryKey, { text: "Tea", admissionId: "old", pending: false });
  beginWithShownText(cache, source, file);
  expect(cache.getQueryData(queryKey)?.text).toBe(begun);
});
