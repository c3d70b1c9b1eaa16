import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { AppInfoService } from "~/packages/api/gen/zumo/desktop/v1/app_info_pb.ts";
import { implement, inProcess } from "./in-process.ts";

test("the API's own error passes through a service of the engine whole", async () => {
  // As the API answered it: compressed, and with what the page needs to know.
  const headers = { "content-encoding": "gzip", "content-type": "application/json", "retry-after": "3" };
  const cause = new TypeError("fetch failed");
  const refusal = new ConnectError("Try again.", Code.Unavailable, headers, undefined, cause);
  const service = implement(AppInfoService, {
    getAppInfo: () => {
      throw refusal;
    },
  });
  const client = createClient(AppInfoService, inProcess([service]));
  await expect(client.getAppInfo({})).rejects.toBe(refusal);
});
