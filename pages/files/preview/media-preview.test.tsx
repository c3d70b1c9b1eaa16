import "~/pages/api/testing/engine.ts";
import { Code, ConnectError } from "@connectrpc/connect";
import { QueryClient, QueryClientProvider } from "@tanstack/react-query";
import { fireEvent, render, screen, waitFor } from "@testing-library/react";
import { expect, test, vi } from "vitest";
import { fileClient } from "~/pages/api/clients/file.ts";
import { untilAnswered } from "~/pages/api/repeat.ts";
import { fetchFileEntry } from "~/pages/repositories/nodes.ts";
import { openFiles } from "~/pages/repositories/testing/open-files.ts";
import { writeTextFile } from "~/pages/repositories/write-text-file.ts";
import { testCloud } from "~/stand-ins/cloud/testing/cloud.ts";
import MediaPreview from "./media-preview.tsx";
import { previewUrlQuery } from "./preview-queries.ts";

const running = testCloud();

test("a video whose address has expired gets a new one, and is given up only when that fails, too", async () => {
  const source = await openFiles(running.origin);
  await writeTextFile(source, "/Film.mp4", "A film");
  const file = await fetchFileEntry(source, "/Film.mp4");
  const cache = new QueryClient();
  const expired = "https://bytes.invalid/expired";
  cache.setQueryData(previewUrlQuery(source, file).queryKey, expired);
  const { container } = render(
    <QueryClientProvider client={cache}>
      <MediaPreview file={file} source={source} />
    </QueryClientProvider>,
  );
  const video = () => container.querySelector("video");
  await waitFor(() => expect(video()?.src).toBe(expired));
  fireEvent.error(video()!);
  await waitFor(() => expect(video()?.src).toContain(running.origin));
  expect(screen.queryByText("This video can't play here.")).toBeNull();
  fireEvent.error(video()!);
  await screen.findByText("This video can't play here.");
});

test("a video plays once its address gets through, however often the call for it was lost", async () => {
  const source = await openFiles(running.origin);
  await writeTextFile(source, "/Film.mp4", "A film");
  const file = await fetchFileEntry(source, "/Film.mp4");
  const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));
  const open = vi.spyOn(fileClient, "openRead");
  for (let time = 0; time < 6; time++) open.mockRejectedValueOnce(lost);
  vi.spyOn(untilAnswered, "retryDelay").mockReturnValue(0);
  const { container } = render(
    <QueryClientProvider client={new QueryClient()}>
      <MediaPreview file={file} source={source} />
    </QueryClientProvider>,
  );
  await waitFor(() => expect(container.querySelector("video")?.src).toContain(running.origin));
});
