import { Code, ConnectError } from "@connectrpc/connect";
import { expect, test } from "vitest";
import { ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { Architecture, OperatingSystem } from "~/packages/api/gen/zumo/compute/v1/node_pb.ts";
import { LocalDriveState, LocalToolsState } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { computerSharingText, computerSpecLabel } from "./computer-texts.ts";
import {
  connectErrorText,
  driveOffText,
  fileCountText,
  splitFilePath,
  toolsInstallPercent,
} from "./mac-texts.ts";

const { LOCAL, REMOTE } = ComputerKind;
const { LINUX, MACOS } = OperatingSystem;
const { INSTALLING, READY } = LocalToolsState;

test.each([
  [{ kind: LOCAL, operatingSystem: MACOS, architecture: Architecture.ARM64 }, "Apple silicon"],
  [{ kind: LOCAL, operatingSystem: MACOS, architecture: Architecture.AMD64 }, "Intel Mac"],
  [{ kind: LOCAL, operatingSystem: MACOS, architecture: Architecture.UNSPECIFIED }, "Mac"],
  [{ kind: LOCAL, operatingSystem: LINUX, architecture: Architecture.ARM64 }, "Linux"],
  [{ kind: REMOTE, operatingSystem: LINUX, architecture: Architecture.AMD64 }, "Large · 16 vCPU"],
])("a machine is described by what matters about it: %j", (computer, text) => {
  const computerClass = { sizeName: "Large", vcpuCount: 16, memoryGib: 0 };
  expect(computerSpecLabel({ ...computer, computerClass: computerClass as never })).toBe(text);
});

test.each([
  ["Harbor/Plans/site.pdf", "site.pdf", "Harbor/Plans"],
  ["site.pdf", "site.pdf", ""],
  ["/", "A file without a name", ""],
])("the path %s is a name in a folder", (path, name, folder) => {
  expect(splitFilePath(path)).toEqual({ name, folder });
});

test("counts agree with their words", () => {
  expect([0n, 1n, 2n].map(fileCountText)).toEqual(["0 files", "1 file", "2 files"]);
  expect([0, 1, 2].map((sharedWithCount) => computerSharingText({ sharedWithCount }))).toEqual([
    "Only you",
    "Shared with 1 person",
    "Shared with 2 people",
  ]);
});

test.each([
  [INSTALLING, 30n, 90n, 33],
  [INSTALLING, 0n, 90n, undefined],
  [INSTALLING, 30n, 0n, undefined],
  [READY, 90n, 90n, undefined],
])("an install in state %i with %s of %s bytes", (state, done, total, percent) => {
  expect(toolsInstallPercent({ state, done, total })).toBe(percent);
});

test.each([
  [LocalDriveState.NEEDS_ENABLE, "Anything.", "The Zumo drive is off."],
  [
    LocalDriveState.BLOCKED,
    "Files in ~/Zumo keep it from mounting.",
    "Files in ~/Zumo keep it from mounting.",
  ],
  [LocalDriveState.UNAVAILABLE, "mount: exit code 77", "The Zumo drive isn’t on."],
])("a drive in state %i that says “%s”", (state, message, text) => {
  expect(driveOffText({ state, message })).toBe(text);
});

test("what the engine wrote of a failed connection is told, an unknown program’s words are not", () => {
  const unread = "This Mac’s enrollment can’t be read. Its files were kept.";
  const failed = new ConnectError(unread, Code.Unknown);
  expect(connectErrorText(failed, { error: unread })).toBe(unread);
  expect(connectErrorText(failed, { error: "" })).toBe("Something went wrong. Try again.");
  const raw = "spawn zmd ENOENT";
  expect(connectErrorText(new ConnectError(raw, Code.Unknown), { error: raw })).not.toBe(raw);
});
