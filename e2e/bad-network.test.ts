import { expect } from "@playwright/test";
import { SessionService } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { clientOf } from "~/stand-ins/cloud/testing/client.ts";
import { type Launched, test } from "./launch.ts";
import { field, openChat } from "./open-chat.ts";

test("a message reaches the agent once, whatever becomes of its answer", async () => {
  const zumo = await openChat({ relayed: true });
  const { page, relay } = zumo;
  const write = async (text: string) => {
    await field(page).focus();
    await page.keyboard.type(text);
    await page.keyboard.press("Enter");
  };
  const texts: string[] = [];
  for (const how of ["lost", "answer lost", "hanging", "engine killed"] as const) {
    const text = `The ${how} cups`;
    texts.push(text);
    if (how !== "engine killed") relay!.break("SessionService/SendMessage", how);
    await write(text);
    if (how === "engine killed") await zumo.killEngine();
    else await expect.poll(relay!.broken).toBe(texts.length);
    await zumo.reload();
    // It is in the chat, or comes back into the composer for another try.
    await expect(async () => {
      await field(page).focus();
      await page.keyboard.press("Enter");
      expect(await said(zumo, [text])).toEqual([text]);
    }).toPass();
    await expect(page.getByRole("log").getByText(text, { exact: true })).toHaveCount(1);
    await expect(field(page)).toHaveText("");
  }
  expect(await said(zumo, texts)).toEqual(texts);
});

/** Which of these texts the service has, as often as it has them. */
async function said({ cloud, token }: Pick<Launched, "cloud" | "token">, texts: readonly string[]) {
  const sessions = clientOf(SessionService, cloud.origin, token);
  const workspaceId = sampleWorkspaces[0].id;
  const sessionId = (await sessions.getMainSession({ workspaceId })).session!.id;
  const { entries } = await sessions.listEntries({ workspaceId, sessionId, pageSize: 1000 });
  return entries.flatMap(({ body }) =>
    body.case === "message" && texts.includes(body.value.text) ? [body.value.text] : [],
  );
}
