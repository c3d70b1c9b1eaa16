import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { act, render, screen } from "@testing-library/react";
import { expect, test } from "vitest";
import { createLocalPicture, updateLocalPicture } from "~/pages/files/pictures/local-pictures.ts";
import { newestOf } from "~/pages/repositories/revisions/published-as.ts";
import { type PublishedFile, publishedFileQuery } from "~/pages/repositories/revisions/published-file.ts";
import { knownRepository, RepositoryScope } from "~/pages/threads/data/repository-scope.tsx";
import { MessageFilesContext } from "~/pages/threads/tabs/message-files-context.ts";
import { MessageAttachments } from "./message-attachments.tsx";

test("a film at hand keeps its place and shape once the service has it", async () => {
  const place = { repositoryId: "files", path: "/walk.mp4" };
  const picture = createLocalPicture(new File([], "walk.mp4"), async () => ({
    url: "blob:walk",
    width: 300,
    height: 400,
  }));
  updateLocalPicture(picture, { ...place, admissionId: "saved" });
  const cache = new QueryClient();
  const { queryKey } = publishedFileQuery("studio", newestOf(place.repositoryId, place.path));
  render(
    <QueryClientProvider client={cache}>
      <RepositoryScope repository={knownRepository(place.repositoryId)}>
        <MessageFilesContext value={{ workspaceId: "studio" }}>
          <MessageAttachments paths={["walk.mp4"]} annotations={[]} />
        </MessageFilesContext>
      </RepositoryScope>
    </QueryClientProvider>,
  );
  const film = await screen.findByRole("img", { name: "walk.mp4" });
  await expect.poll(() => film.style.aspectRatio).toBe("3 / 4");
  const saved: PublishedFile = {
    url: "https://bytes.test/walk.mp4",
    contentId: "1",
    sizeBytes: 1,
    admissionId: "saved",
    thumbhash: new Uint8Array(),
    width: 300,
    height: 400,
    revisionId: "",
    current: false,
  };
  act(() => void cache.setQueryData(queryKey, saved));
  await expect.poll(() => film.querySelector("video")).not.toBeNull();
  expect(film.isConnected).toBe(true);
  expect(film.style.aspectRatio).toBe("3 / 4");
});
