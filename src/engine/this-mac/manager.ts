/*
 * Puts together the parts that make this Mac a computer of the person, and hands the engine one
 * object to steer them with. The parts share the mac object with its state and publish function,
 * and get the others that they need as arguments, so the order in which they are made follows from
 * who needs whom. Pages come in through the service, the menu bar through act, and an update
 * through the hold functions.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import type { LocalComputerService } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { ThisMacAction } from "~/src/shared/engine-messages.ts";
import { setupChecks } from "./checks.ts";
import { codingAgentsCheck } from "./coding-agents.ts";
import { connecting } from "./connect.ts";
import { runDaemon } from "./daemon.ts";
import { driveReach } from "./drive-reach.ts";
import { enrollmentProbe } from "./enrollment-probe.ts";
import { following } from "./following.ts";
import { computerName } from "./identity.ts";
import { menuBar } from "./menu-bar.ts";
import { resuming } from "./resume.ts";
import { retiring, sweep } from "./retire.ts";
import { localComputerService } from "./service.ts";
import { signOutEject } from "./sign-out.ts";
import type { LocalComputerOptions } from "./state.ts";
import { createThisMac } from "./this-mac.ts";
import { toolsInstall } from "./tools-install.ts";
import { updateHold, type UpdateHold } from "./update-hold.ts";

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
  const mac = createThisMac(options);
  const reach = driveReach(mac);
  const files = following(mac, reach);
  const daemon = runDaemon(mac, files);
  const signOut = signOutEject(mac, daemon);
  const codingAgents = codingAgentsCheck(mac);
  // Moving to another organization first has to retire the old enrollment, which in turn needs the
  // daemon and the sign-out.
  const connect = connecting(mac, daemon, retiring(mac, daemon, signOut), codingAgents.path);
  const probeEnrollment = enrollmentProbe(mac, daemon, connect);
  // Hooked in here because both parts now exist. The probe isn't awaited, so a slow network
  // doesn't hold up the looks at the daemon's files.
  files.afterEachLook(() => {
    daemon.lookAgain();
    void probeEnrollment();
  });
  const { resume, signedOut } = resuming(mac, daemon, signOut);
  const checks = setupChecks(mac, daemon.approved);
  const item = menuBar(mac, daemon, reach);

  // Neither the name nor the sweep is waited for. The manager is usable at once, and the name is
  // published when it is known.
  void computerName(mac.run).then((name) => {
    mac.state.name = name;
    mac.publish();
  });
  void sweep(mac.folder, mac.log);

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
    }),
    resume,
    signedOut,
    act: item.act,
    ...updateHold(mac, daemon, files, signOut),
  };
}
