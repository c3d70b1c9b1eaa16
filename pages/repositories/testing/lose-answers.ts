import { Code, ConnectError } from "@connectrpc/connect";
import { vi } from "vitest";
import { fileClient } from "~/pages/api/clients/file.ts";

/** The service acts on the next calls, and nobody hears of it. */
export function loseAnswers(method: "applyEdits" | "createAttachment", times: number): void {
  const call = fileClient[method] as (...call: readonly unknown[]) => Promise<never>;
  let left = times;
  vi.spyOn(fileClient, method).mockImplementation(async (...sent: readonly unknown[]) => {
    const answer = await call(...sent);
    if (left-- > 0) throw new ConnectError("lost", Code.Unavailable, undefined, undefined, new TypeError());
    return answer;
  });
}
