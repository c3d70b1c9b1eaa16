/*
 * Checks how `connectMainProcess` pairs asks with answers by id and turns each answer into a
 * result or an error.
 */
import { expect, test } from "vitest";
import type { Answer, FromEngine } from "~/src/shared/engine-messages.ts";
import { connectMainProcess } from "./main-process.ts";

// An empty text still resolves and an empty error stays empty. The message naming the ask appears
// when both are missing.
test.each<[Omit<Answer, "type" | "id">, string]>([
  [{ text: "" }, "answered with ''"],
  [{ error: "" }, "failed with ''"],
  [{ error: "No update for you." }, "failed with 'No update for you.'"],
  [{}, "failed with 'main could not answer copy'"],
])("an ask answered with %j %s", async (answer, outcome) => {
  const posted: FromEngine[] = [];
  const main = connectMainProcess((message) => posted.push(message));
  const other = main.ask("reach", "/other");
  const asked = main.ask("copy", "/file");
  // Ids count up from 1, so the "reach" ask holds 1 and this one 2.
  expect(posted[1]).toEqual({ type: "copy", id: 2, text: "/file" });
  main.answer({ type: "answer", id: 3, text: "nobody asked" });
  main.answer({ type: "answer", id: 2, ...answer });
  main.answer({ type: "answer", id: 1, text: "allowed" });
  const settled = await asked.then(
    (text) => `answered with '${text}'`,
    (error: Error) => `failed with '${error.message}'`,
  );
  expect(settled).toBe(outcome);
  expect(await other).toBe("allowed");
});
