/*
 * Builds the one object that the manager's parts share: the options, the changing state, the
 * service clients and some helpers. A part changes the state and then publishes, which wakes the
 * watchers and passes a summary on if it differs from the last one. Work that mustn't overlap goes
 * through a single queue.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { createClient } from "@connectrpc/connect";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import { pause } from "~/packages/engine/clock.ts";
import { changes } from "../changes.ts";
import { keyOf } from "./key-of.ts";
import { menuBarSummary } from "./menu-bar-summary.ts";
import { firstState, type LocalComputerOptions, type ThisMac } from "./state.ts";
import { canRun } from "./zmd.ts";

/** What every part of the manager works with. */
export function createThisMac(options: LocalComputerOptions): ThisMac {
  const { api, clock } = options;
  const signedOutMark = join(options.folder, "signed-out");
  // The check starts once, here. whenAvailable waits for this same promise and stores the answer,
  // and a stored false isn't asked for again.
  const runs = canRun(options);
  const { tell, next: changed } = changes(clock);
  let reported = "";
  let queue: Promise<unknown> = Promise.resolve();

  const mac: ThisMac = {
    ...options,
    signedOutMark,
    state: firstState(existsSync(signedOutMark)),
    auth: createClient(AuthService, api),
    computers: createClient(ComputerService, api),
    workspaces: createClient(WorkspaceService, api),
    publish() {
      tell();
      const summary = menuBarSummary(mac);
      const key = keyOf(summary);
      if (key === reported) return;
      // Remembered before the report, so that a publish from within it doesn't send the same
      // summary twice.
      reported = key;
      options.report(summary);
    },
    publishAnew() {
      reported = "";
      mac.publish();
    },
    changed,
    serial(task) {
      const result = queue.then(task);
      // The caller gets a task's failure through `result`, while the queue swallows it and goes
      // on. A task that awaits another serial call would wait for ever, as that one stands behind
      // it.
      queue = result.catch(() => {});
      return result;
    },
    whenAvailable: async () => (mac.state.available ??= await runs),
    sleep: (milliseconds) => pause(clock, milliseconds),
  };
  return mac;
}
