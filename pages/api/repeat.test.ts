import { Code, ConnectError } from "@connectrpc/connect";
import { onlineManager } from "@tanstack/react-query";
import { expect, test } from "vitest";
import { isAlreadyExists } from "./errors.ts";
import { doOnce } from "./repeat.ts";

const lost = new ConnectError("", Code.Unavailable, undefined, undefined, new TypeError("Failed to fetch"));
const silent = new ConnectError("", Code.DeadlineExceeded);
const exists = new ConnectError("They are invited already.", Code.AlreadyExists, { "x-request-id": "1" });

test("what was done though its answer got lost counts as done, now and when the person asks again", async () => {
  const answers = [lost, exists, silent, exists, exists];
  const invite = () => doOnce("invite Ines", () => Promise.reject(answers.shift()!), isAlreadyExists);
  await expect(invite()).resolves.toBeUndefined();
  await expect(invite()).rejects.toBe(silent);
  await expect(invite()).resolves.toBeUndefined();
  // Nobody has asked for this one yet.
  await expect(invite()).rejects.toBe(exists);
});

test("what was asked without a network never reached the service", async () => {
  const answers = [lost, exists];
  const invite = () => doOnce("invite Jonas", () => Promise.reject(answers.shift()!), isAlreadyExists);
  onlineManager.setOnline(false);
  await expect(invite()).rejects.toBe(lost);
  onlineManager.setOnline(true);
  await expect(invite()).rejects.toBe(exists);
});
