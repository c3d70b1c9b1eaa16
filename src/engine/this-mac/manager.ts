import { Code, ConnectError, type ServiceImpl, type Transport } from "@connectrpc/connect";
import { hostname } from "node:os";
import { setTimeout as wait } from "node:timers/promises";
import {
  LocalComputerBackground,
  type LocalComputerService,
  LocalComputerState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { ThisMacAction, ThisMacSummary } from "~/src/shared/engine-messages.ts";
import type { Log } from "~/src/shared/log.ts";

interface LocalComputer {
  readonly service: ServiceImpl<typeof LocalComputerService>;
  /** Looks again at who is signed in and what should run. */
  resume(): void;
  signedOut(): void;
  /** Runs a command of the menu-bar item. */
  act(action: ThisMacAction): void;
  /** Lets the daemon finish its work before an app update; `note` tells the current step. */
  readonly holdForUpdate: (note: (text: string) => void) => Promise<void>;
  readonly releaseHold: () => void;
}

interface LocalComputerOptions {
  readonly appId: string;
  readonly product: string;
  /** The daemon's own folder. */
  readonly folder: string;
  readonly zmd: string;
  readonly logs: string;
  /** The API's origin followed by "/api". */
  readonly endpoint: string;
  readonly api: Transport;
  readonly log: Log;
  readonly build: string;
  /** The file of what the person chose for this Mac. */
  readonly settings: string;
  readonly os: string;
  readonly report: (summary: ThisMacSummary) => void;
  /** Only a copy at its install path may register with the operating system. */
  readonly agent?: (change?: boolean) => Promise<string>;
  readonly login?: (change?: boolean) => Promise<string>;
  readonly reach: (folder: string) => Promise<string>;
}

const repeatMs = 10_000;

/** This Mac as one of the person's computers. This build runs no daemon, and says so. */
export function localComputer({ log, report }: LocalComputerOptions): LocalComputer {
  const computer = { state: LocalComputerState.UNAVAILABLE, name: hostname().replace(/\.local$/, "") };
  report({
    shown: false,
    runtime: "Zumo’s runtime isn’t running",
    drive: "",
    mounted: false,
    enable: false,
    background: "none",
    pending: "",
    error: "",
  });

  return {
    service: {
      watchLocalComputer: (_, { signal }) => repeat({ computer }, signal),
      watchLocalComputerSetup: (_, { signal }) => repeat({ setup: {} }, signal),
      checkLocalComputerAgents: refuse,
      installLocalComputerTools: refuse,
      connectLocalComputer: refuse,
      setLocalComputerBackground: ({ enabled }) =>
        enabled ? refuse() : { background: LocalComputerBackground.UNSPECIFIED },
      openLocalComputerItem: refuse,
      setLocalComputerMenuBar: refuse,
      removeLocalDriveKeptFile: refuse,
    },
    resume: () => {},
    signedOut: () => {},
    act: (action) => void log("this-mac:action", { action, error: "this build runs no daemon" }),
    holdForUpdate: async () => {},
    releaseHold: () => {},
  };
}

function refuse(): never {
  throw new ConnectError("This build of Zumo can’t connect this Mac.", Code.FailedPrecondition);
}

/** Repeats itself while nothing changes, so that its followers know the engine is there. */
async function* repeat<T>(message: T, signal: AbortSignal): AsyncGenerator<T> {
  while (!signal.aborted) {
    yield message;
    await wait(repeatMs, undefined, { signal }).catch(() => {});
  }
}
