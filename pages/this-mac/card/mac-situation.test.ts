/*
 * Checks the wording for a Mac as seen from one fixed place, going from a partial message through
 * `macSituation` to the text. `create` gives the fields that a row leaves out their defaults, so a
 * row names only what decides its outcome.
 */
import { create } from "@bufbuild/protobuf";
import { expect, test } from "vitest";
import {
  LocalComputerKeep,
  LocalComputerSchema,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { foreignMacText, macSituation, macStatus } from "./mac-situation.ts";

const { CONNECTED, CONNECTING, STOPPED, OTHER_ACCOUNT, UNAVAILABLE } = LocalComputerState;
const place = { home: "Harbor Press", here: "Tidewater Studio", activeWorkspaceId: "studio" };

// An unavailable Mac keeps its own text even in `press`, because that state isn't among those that
// count as elsewhere. Stopped likewise wins over the disconnect in its row.
test.each([
  [{ state: CONNECTED, workspaceId: "studio" }, "Connected"],
  [{ state: CONNECTED, workspaceId: "press" }, "In Harbor Press"],
  [{ state: CONNECTING, workspaceId: "studio" }, "Connecting"],
  [{ state: CONNECTING, workspaceId: "studio", disconnected: true }, "Disconnected"],
  [{ state: STOPPED, workspaceId: "studio", disconnected: true }, "Stopped"],
  [{ state: OTHER_ACCOUNT }, "Another account"],
  [{ state: UNAVAILABLE, workspaceId: "press" }, "Can’t run commands"],
  [{}, undefined],
])("a Mac that is %j reads %s", (mac, text) => {
  expect(macStatus(macSituation(create(LocalComputerSchema, mac), place, false))?.text).toBe(text);
});

// Rows that are unfinished but name no `keep` fall to the unspecified reason, which asks to let
// the uploads finish.
test.each([
  [{ state: CONNECTED, workspaceId: "press" }, /^This Mac belongs to Harbor Press\./],
  [
    { state: OTHER_ACCOUNT, disconnected: true },
    /^This Mac was disconnected.* Connect it to Tidewater Studio/,
  ],
  [{ state: OTHER_ACCOUNT, unfinished: true }, /Sign in as that account to let them finish/],
  [{ state: STOPPED, workspaceId: "press", unfinished: true }, /Switch to Harbor Press to let them finish/],
  [
    { state: OTHER_ACCOUNT, unfinished: true, keep: LocalComputerKeep.IN_USE },
    /^Zumo couldn’t eject the drive for another account while something/,
  ],
])("why a Mac that is %j isn't here", (mac, text) => {
  expect(foreignMacText(macSituation(create(LocalComputerSchema, mac), place, false), 0n)).toMatch(text);
});
