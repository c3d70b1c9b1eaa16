/*
 * Checks that `connectHost` numbers its asks and settles each by the id in the answer, whatever
 * order the answers come in.
 */
import { expect, test } from "vitest";
import type { Answer, FromEngine } from "~/src/shared/engine-messages.ts";
import { connectHost } from "./host.ts";

test.each<[Omit<Answer, "type" | "id">, string]>([
  [{ text: "" }, "answered with ''"],
  [{ error: "" }, "failed with ''"],
  [{ error: "No update for you." }, "failed with 'No update for you.'"],
  [{}, "failed with 'main could not answer copy'"],
])("an ask answered with %j %s", async (answer, outcome) => {
  const posted: FromEngine[] = [];
  const host = connectHost((message) => posted.push(message));
  const other = host.ask("reach", "/other");
  // The second ask is answered before the first, so pairing them by order would fail.
  const asked = host.ask("copy", "/file");
  expect(posted[1]).toEqual({ type: "copy", id: 2, text: "/file" });
  // No ask has id 3, so this answer must neither throw nor settle another ask.
  host.answer({ type: "answer", id: 3, text: "nobody asked" });
  host.answer({ type: "answer", id: 2, ...answer });
  host.answer({ type: "answer", id: 1, text: "allowed" });
  const settled = await asked.then(
    (text) => `answered with '${text}'`,
    (error: Error) => `failed with '${error.message}'`,
  );
  expect(settled).toBe(outcome);
  expect(await other).toBe("allowed");
});
