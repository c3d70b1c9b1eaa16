/*
 * Checks the two files that an enrollment lives in: the registration, which the app reads back,
 * and the configuration, which the daemon reads. Each test gets a fresh folder and looks at the
 * files on disk as well as at the results, since a refusal must leave them as they were.
 */
import {
  chmodSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { configure, readRegistration, type Registration, writeRegistration } from "./registration.ts";

/**
 * The token has 43 characters, the length of 32 bytes in base64url without padding.
 */
const record: Registration = {
  endpoint: "https://api.zumo.example/api",
  userID: "maya",
  workspaceID: "studio",
  workspaceName: "",
  nodeID: "node",
  bootstrapToken: "a".repeat(43),
  gatewayURL: "https://gateway.zumo.example",
};
let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "zumo-registration-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

test("an enrollment is read as it was written, with the keys of other versions", async () => {
  expect(await readRegistration(folder)).toBeUndefined();
  await writeRegistration(folder, Object.assign({ later: 1 }, record));
  expect(await readRegistration(folder)).toEqual({ later: 1, ...record });
  // Nothing but the file itself may remain, such as a temporary one from writing.
  expect(readdirSync(folder)).toEqual(["registration.json"]);
});

// One character too few, a character outside base64url, an empty name, and an empty name in a
// list.
test.each([
  { bootstrapToken: "a".repeat(42) },
  { bootstrapToken: `${"a".repeat(42)}/` },
  { userID: "" },
  { declinedAgents: [""] },
])("an enrollment with %j is refused and kept", async (change) => {
  // Writing doesn't check the record, so a bad one can be put on disk here; reading is what
  // refuses it.
  await writeRegistration(folder, { ...record, ...change });
  await expect(readRegistration(folder)).rejects.toThrow(
    "This Mac’s enrollment can’t be read. Its files were kept.",
  );
  expect(readdirSync(folder)).toEqual(["registration.json"]);
});

test("a file that others can read, or that is a link, is never read", async () => {
  const file = join(folder, "registration.json");
  await writeRegistration(folder, record);
  chmodSync(file, 0o644);
  await expect(readRegistration(folder)).rejects.toThrow(`${file} must be a file only you can read`);
  chmodSync(file, 0o600);
  renameSync(file, `${file}.moved`);
  // The link's target has the right mode, so the link itself is the reason for the refusal.
  symlinkSync(`${file}.moved`, file);
  await expect(readRegistration(folder)).rejects.toThrow("ELOOP");
});

test("the daemon is told of a new choice, and never of another enrollment", async () => {
  const file = join(folder, "config.json");
  // The first write returns false although the file is new: there was no earlier configuration
  // that a running daemon could hold. The same record again changes nothing, and only the new
  // choice below gives true.
  expect(await configure(folder, record)).toBe(false);
  expect(await configure(folder, record)).toBe(false);
  expect(await configure(folder, { ...record, declinedAgents: ["codex"] })).toBe(true);
  const written = readFileSync(file, "utf8");
  expect(JSON.parse(written)).toMatchObject({ node_id: "node", declined_agents: ["codex"] });
  await expect(configure(folder, { ...record, nodeID: "other" })).rejects.toThrow(
    "This Mac’s runtime is set up for another enrollment. Its files were kept.",
  );
  expect(readFileSync(file, "utf8")).toBe(written);
  // This parses to null, not undefined, so it counts as an existing file that doesn't match and
  // isn't overwritten.
  writeFileSync(file, "null");
  await expect(configure(folder, record)).rejects.toThrow("is set up for another enrollment");
});
