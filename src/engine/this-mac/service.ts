/*
 * Answers what the pages ask of this Mac, mostly by handing the call to one of the parts passed
 * in. Both watch calls share one generator, which builds a message from the current state, sends
 * it when it differs from the last or when that one is old, and waits for the next change.
 * Checking for coding agents and installing tools first require that this build can run the daemon
 * here.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import {
  type LocalComputerService,
  type LocalComputerSetupSchema,
  LocalDriveExtension,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { BackgroundAgent } from "./background-agent.ts";
import type { SetupChecks } from "./checks.ts";
import { agentNames, type CodingAgents } from "./coding-agents.ts";
import { computerMessage } from "./computer-message.ts";
import type { Connect } from "./connect.ts";
import type { DriveReach } from "./drive-reach.ts";
import { precondition, unavailable } from "./failures.ts";
import { keyOf } from "./key-of.ts";
import type { MenuBar } from "./menu-bar.ts";
import { openItem } from "./open-item.ts";
import type { ThisMac } from "./state.ts";
import type { ToolsInstall } from "./tools-install.ts";

interface Parts {
  readonly resume: () => void;
  readonly connect: Connect;
  readonly agent: BackgroundAgent;
  readonly checks: SetupChecks;
  readonly codingAgents: CodingAgents;
  readonly tools: ToolsInstall;
  readonly reach: DriveReach;
  readonly menuBar: MenuBar;
}

/** Well within the time after which the pages take a silent stream for dead. */
const repeatMs = 10_000;

const extensions = {
  on: LocalDriveExtension.ON,
  off: LocalDriveExtension.OFF,
  missing: LocalDriveExtension.MISSING,
} as const;

/** What the pages can ask of this Mac. */
export function localComputerService(
  mac: ThisMac,
  { resume, connect, agent, checks, codingAgents, tools, reach, menuBar }: Parts,
): ServiceImpl<typeof LocalComputerService> {
  const { state } = mac;

  /** The message at once, with every change, and again while nothing changes. */
  async function* follow<Message>(read: () => Message, signal: AbortSignal): AsyncGenerator<Message> {
    let sent = "";
    let sentAt = 0;
    while (!signal.aborted) {
      const message = read();
      const key = keyOf(message);
      // Starts to wait before the message is handed out. A change that comes while the reader
      // still holds the message then ends this wait; begun after the `yield`, the wait would miss
      // it.
      const next = mac.changed(signal, repeatMs);
      // Not every change of the state alters this message. After a send at 0 s, a change at 4 s
      // with the same key sends nothing, and the next wait can last until 14 s, when the message
      // is repeated.
      if (key !== sent || mac.clock.now() - sentAt >= repeatMs) {
        sent = key;
        sentAt = mac.clock.now();
        yield message;
      }
      await next;
    }
  }

  const checkAvailable = async (): Promise<void> => {
    if (!(await mac.whenAvailable())) throw precondition(unavailable);
  };

  const setupMessage = (): MessageInitShape<typeof LocalComputerSetupSchema> => {
    const { driveExtension, toolbox } = checks;
    // No current answer becomes UNSPECIFIED, which the pages can tell from a drive extension that
    // is MISSING.
    const extension = driveExtension.current();
    return {
      extension: extension ? extensions[extension] : LocalDriveExtension.UNSPECIFIED,
      extensionName: `${mac.product} filesystem`,
      extensionError: driveExtension.failing() ? "Zumo couldn’t check this Mac’s drive." : "",
      toolsError: toolbox.failing() ? "Zumo couldn’t check this Mac’s tools." : "",
      tools: tools.message(),
    };
  };

  return {
    watchLocalComputer(_, { signal }) {
      // A page that begins to watch also starts a fresh look at the session, without waiting for a
      // booked retry.
      resume();
      return follow(() => ({ computer: computerMessage(mac) }), signal);
    },

    async *watchLocalComputerSetup(_, { signal }) {
      // Where the daemon can't run, no check is watched, but the stream still follows the state.
      const watched = (await mac.whenAvailable())
        ? [checks.driveExtension, checks.toolbox, checks.backgroundAgent]
        : [];
      const ends = watched.map((check) => check?.watch());
      try {
        yield* follow(() => ({ setup: setupMessage() }), signal);
      } finally {
        // Runs when the signal aborts, when `follow` throws and when the reader stops early, so
        // the checks aren't watched for a page that has gone.
        for (const end of ends) end?.();
      }
    },

    async checkLocalComputerAgents() {
      await checkAvailable();
      try {
        return { agents: await codingAgents.check() };
      } catch (error) {
        void mac.log("local-computer:agents", { error: String(error) });
        throw new ConnectError(
          "Zumo couldn’t check for Claude Code and Codex on this Mac.",
          Code.Unavailable,
        );
      }
    },

    async installLocalComputerTools() {
      await checkAvailable();
      await tools.install();
      return {};
    },

    async connectLocalComputer({ workspaceId, replace, discardKept, agents: choice }) {
      await connect({
        workspaceId,
        replace,
        discard: replace ? discardKept : "",
        ...(choice && { declined: agentNames(choice.declined) }),
      });
      // Reached only when `connect` succeeded. Asks macOS about access to the drive once it is
      // mounted.
      state.reachOnMount = true;
      return {};
    },

    setLocalComputerBackground: async ({ enabled }) => ({ background: await agent.setBackground(enabled) }),

    async openLocalComputerItem({ item }) {
      await openItem(mac, reach, item);
      return {};
    },

    async setLocalComputerMenuBar({ shown }) {
      await menuBar.show(shown);
      return {};
    },

    // While no drive status is known there is no list to find the key in, so the call is refused.
    async removeLocalDriveKeptFile({ key }) {
      // The key becomes an argument of a command, where another text could act as an option.
      if (!state.drive?.drive.keptFiles?.some((file) => file.key === key))
        throw new ConnectError("This Mac’s drive doesn’t keep that file.", Code.InvalidArgument);
      await mac.run(mac.zmd, ["--decide-kept", "--support-dir", mac.folder, key, "remove"], {
        timeoutMs: 10_000,
      });
      return {};
    },
  };
}
