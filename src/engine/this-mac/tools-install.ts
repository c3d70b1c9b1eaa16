/*
 * Runs the daemon's program as a separate process to install tools, and tells the pages how that
 * goes. The outcome isn't taken from the process alone: `check` reports which tools are there, and
 * message combines this with the local flag and the last failure. A refresh and a publish follow
 * both the start and the end of an install.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  type LocalToolsSchema,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { Tools, Watched } from "./checks.ts";
import type { ThisMac } from "./state.ts";
import { endOf } from "./zmd.ts";

export interface ToolsInstall {
  readonly install: () => Promise<void>;
  /** The tools as the pages see them. */
  readonly message: () => MessageInitShape<typeof LocalToolsSchema>;
}

const keptOutput = 2000;

const states = {
  ready: LocalToolsState.READY,
  missing: LocalToolsState.MISSING,
  installing: LocalToolsState.INSTALLING,
  failed: LocalToolsState.FAILED,
} as const;

/** Installs the tools that tasks need on this Mac, one install at a time. */
export function toolsInstall(mac: ThisMac, check: Watched<Tools>): ToolsInstall {
  let isRunning = false;
  let failed = "";

  return {
    async install() {
      // Asked twice, because another install may begin, or the tools may turn up, while the hosts
      // are fetched. Nothing is awaited between the second look and setting isRunning, so two
      // calls can't both get through.
      const isNeeded = () => !isRunning && check.current()?.state !== "ready";
      if (!isNeeded()) return;
      const { hosts } = await mac.computers.getToolboxHosts({});
      if (!isNeeded()) return;
      isRunning = true;
      failed = "";
      let said = "";
      const child = mac.spawn(
        mac.zmd,
        ["--install-toolbox", "--support-dir", mac.folder, "--hosts", hosts.join(",")],
        { stdio: ["pipe", "ignore", "pipe"] },
      );
      // Without a listener, a write error on a pipe that the child has closed would be thrown as
      // uncaught.
      child.stdin.on("error", () => {});
      // Decoding in the stream keeps characters whole that are split between chunks. With 1,990
      // characters held and 30 new ones, the oldest 20 are dropped.
      child.stderr
        .setEncoding("utf8")
        .on("data", (text: string) => (said = (said + text).slice(-keptOutput)));
      // install has returned by then: it resolves once the process is launched. A process ended by
      // a signal has the exit code null, which counts as a failure too.
      void endOf(child, "close").then(() => {
        isRunning = false;
        const code = child.exitCode;
        if (code !== 0) failed = "Zumo couldn’t install its tools on this Mac. Try again.";
        void mac.log("local-computer:tools", { code, said });
        check.refresh();
        mac.publish();
      });
      check.refresh();
      mac.publish();
    },

    message() {
      const tools = check.current();
      // An old failure stops showing once the check finds anything other than missing tools.
      const hasFailed = !isRunning && failed !== "" && (!tools || tools.state === "missing");
      // The daemon reports the install a moment after it began.
      const hasBegun = !isRunning || tools?.state === "installing";
      const { INSTALLING, FAILED, UNSPECIFIED } = LocalToolsState;
      // Right after the start the check may still say "missing"; the pages then get INSTALLING
      // with "Starting…" and zeros instead of outdated progress.
      return {
        state: isRunning ? INSTALLING : hasFailed ? FAILED : tools ? states[tools.state] : UNSPECIFIED,
        message: hasFailed ? failed : hasBegun ? (tools?.message ?? "") : "Starting…",
        done: hasBegun ? (tools?.done ?? 0n) : 0n,
        total: hasBegun ? (tools?.total ?? 0n) : 0n,
        size: tools?.size ?? 0n,
        packages: [...(tools?.packages ?? [])],
      };
    },
  };
}
