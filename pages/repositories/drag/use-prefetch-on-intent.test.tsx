import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { createEvent, fireEvent, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { dragMarkers } from "~/pages/base/drag-types.ts";
import { placeholderFileEntry } from "../file-entry.ts";
import { fileQueryKey } from "../queries.ts";
import { fileDragSource } from "./file-drag-source.ts";
import { usePrefetchOnIntent } from "./use-prefetch-on-intent.ts";

const repository = { workspaceId: "w", repoId: "r" };
const path = "/Posters/Dusk.png";

function Result() {
  const { changed } = usePrefetchOnIntent(repository, path, "shown");
  return <div {...fileDragSource("r", [path], { changed })}>Dusk</div>;
}

test.each([
  ["is still what was shown", "shown", false],
  ["has changed since", "newer", true],
  ["isn’t known yet", undefined, false],
])("a drag says whether the file %s", (_, contentId, isMarked) => {
  const cache = new QueryClient();
  if (contentId)
    cache.setQueryData(fileQueryKey(repository, path), placeholderFileEntry("w", path, contentId));
  render(
    <QueryClientProvider client={cache}>
      <Result />
    </QueryClientProvider>,
  );
  const types: string[] = [];
  const drag = createEvent.dragStart(screen.getByText("Dusk"));
  Object.assign(drag, { dataTransfer: { setData: (type: string) => void types.push(type) } });
  fireEvent(screen.getByText("Dusk"), drag);
  expect(types.includes(dragMarkers.changed)).toBe(isMarked);
});
