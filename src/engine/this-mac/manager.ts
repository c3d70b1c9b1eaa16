import { existsSync } from "node:fs";
import { join } from "node:path";
import { createClient, type ServiceImpl } from "@connectrpc/connect";
import { AuthService } from "~/packages/api/gen/zumo/auth/v1/auth_pb.ts";
import { ComputerService } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import type { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { WorkspaceService } from "~/packages/api/gen/zumo/workspace/v1/workspace_pb.ts";
import type { ThisMacAction } from "~/src/shared/engine-messages.ts";
import { setupChecks } from "./checks.ts";
import { codingAgentsCheck } from "./coding-agents.ts";
import { connecting } from "./connect.ts";
import { runDaemon } from "./daemon.ts";
import { driveReach } from "./drive-reach.ts";
import { enrollmentProbe } from "./enrollment-probe.ts";
import { following } from "./following.ts";
import { computerName } from "./identity.ts";
import { keyOf } from "./key-of.ts";
import { menuBarSummary } from "./menu-bar-summary.ts";
import { menuBar } from "./menu-bar.ts";
import { resuming } from "./resume.ts";
import { retiring, sweep } from "./retire.ts";
import { localComputerService } from "./service.ts";
import { signOutEject } from "./sign-out.ts";
import { firstState, type LocalComputerOptions, type ThisMac } from "./state.ts";
import { toolsInstall } from "./tools-install.ts";
import { updateHold, type UpdateHold } from "./update-hold.ts";
import { canRun } from "./zmd.ts";

interface LocalComputer extends UpdateHold {
  readonly service: ServiceImpl<typeof LocalComputerService>;
  /** Looks again at who is signed in and what should run. */
  readonly resume: () => void;
  readonly signedOut: () => void;
  /** Runs a command of the menu-bar item. */
  readonly act: (action: ThisMacAction) => void;
}

/** This Mac as one of the person's computers: it enrolls it, and keeps its daemon running. */
export function localComputer(options: LocalComputerOptions): LocalComputer {
  const { api, clock, folder, log } = options;
  const signedOutMark = join(folder, "signed-out");
  const listeners = new Set<() => void>();
  let reported = "";
  let queue: Promise<unknown> = Promise.resolve();

  const runs = canRun(options);
  const mac: ThisMac = {
    ...options,
    signedOutMark,
    state: firstState(existsSync(signedOutMark)),
    auth: createClient(AuthService, api),
    computers: createClient(ComputerService, api),
    workspaces: createClient(WorkspaceService, api),
    publish() {
      for (const wake of listeners) wake();
      const summary = menuBarSummary(mac);
      const key = keyOf(summary);
      if (key === reported) return;
      reported = key;
      options.report(summary);
    },
    serial(task) {
      const result = queue.then(task);
      queue = result.catch(() => {});
      return result;
    },
    whenAvailable: async () => (mac.state.available ??= await runs),
    sleep: (milliseconds) =>
      new Promise((resolve) => {
        clock.after(milliseconds, resolve);
      }),
  };

  const reach = driveReach(mac);
  const files = following(mac, reach, () => {
    daemon.lookAgain();
    void probe.checkKey().then(probe.reenroll);
  });
  const daemon = runDaemon(mac, files, () => probe.reset());
  const signOut = signOutEject(mac, daemon);
  const codingAgents = codingAgentsCheck(mac);
  const connect = connecting(mac, daemon, retiring(mac, daemon, signOut), codingAgents.path);
  const probe = enrollmentProbe(mac, daemon, connect);
  const { resume, signedOut } = resuming(mac, daemon, signOut);
  const checks = setupChecks(mac, daemon.approved);
  const item = menuBar(mac, daemon, reach, () => {
    reported = "";
    mac.publish();
  });

  void computerName(mac.run).then((name) => {
    mac.state.name = name;
    mac.publish();
  });
  void sweep(folder, log);

  const changed = (signal: AbortSignal, withinMs: number): Promise<void> =>
    new Promise((resolve) => {
      const wake = () => {
        cancel();
        signal.removeEventListener("abort", wake);
        listeners.delete(wake);
        resolve();
      };
      const cancel = clock.after(withinMs, wake);
      signal.addEventListener("abort", wake);
      listeners.add(wake);
    });

  return {
    service: localComputerService(mac, {
      resume,
      connect,
      agent: daemon,
      checks,
      codingAgents,
      tools: toolsInstall(mac, checks.toolbox),
      reach,
      menuBar: item,
      changed,
    }),
    resume,
    signedOut,
    act: item.act,
    ...updateHold(mac, daemon, files, signOut),
  };
}
