import { createClient, type Client } from "@connectrpc/connect";
import { FileService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { apiUrl } from "~/pages/platform/media.ts";
import { appTransport } from "../app-transport.ts";

export const fileClient = readableFrom(createClient(FileService, appTransport));

/** Files are read by address, which may come relative to the API's origin instead of the page's. */
function readableFrom(client: Client<typeof FileService>): Client<typeof FileService> {
  return {
    ...client,
    async openRead(request, options) {
      const answer = await client.openRead(request, options);
      return answer.downloadUrl ? { ...answer, downloadUrl: apiUrl(answer.downloadUrl).href } : answer;
    },
  };
}
