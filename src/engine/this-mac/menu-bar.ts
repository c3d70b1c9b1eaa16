/*
 * Carries out the commands of the menu-bar item and remembers whether it is shown. A command goes
 * through act, which returns at once; its progress and failure reach the item through state.doing
 * and state.failed and a publish. The choice to show the item is kept in the settings file, read
 * once when the item is made.
 */
import { readFile } from "node:fs/promises";
import { ConnectError } from "@connectrpc/connect";
import { LocalComputerItem } from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import type { ThisMacAction } from "~/src/shared/engine-messages.ts";
import { writePrivate } from "~/src/shared/private-write.ts";
import { recordOf } from "~/src/shared/unknown-values.ts";
import type { BackgroundAgent } from "./background-agent.ts";
import type { DriveReach } from "./drive-reach.ts";
import { openItem } from "./open-item.ts";
import type { ThisMac } from "./state.ts";

export interface MenuBar {
  /** Keeps whether the person wants the menu-bar item. */
  readonly show: (shown: boolean) => Promise<void>;
  /** Runs a command of the item. */
  readonly act: (action: ThisMacAction) => void;
}

/**
 * Only the commands that take a while have a line to show meanwhile.
 */
const notes: Readonly<Partial<Record<ThisMacAction, string>>> = {
  "background-on": "Handing Zumo’s runtime to macOS…",
  "background-off": "Taking Zumo’s runtime back into this app…",
};

export function menuBar(mac: ThisMac, agent: BackgroundAgent, reach: DriveReach): MenuBar {
  const { state } = mac;
  // A file that is missing or isn't JSON leaves the starting value as it is. The publish follows
  // in either case.
  void readFile(mac.settings, "utf8")
    .then((text) => {
      // Only an explicit false hides the item: {"menuBar":false} gives false, while {} gives true.
      state.menuBar = recordOf(JSON.parse(text))["menuBar"] !== false;
    })
    .catch(() => {})
    .then(mac.publish);

  const show = async (shown: boolean): Promise<void> => {
    // Written before the state changes, so a failed write leaves the item as it was.
    await writePrivate(mac.settings, JSON.stringify({ menuBar: shown }));
    state.menuBar = shown;
    mac.publish();
  };

  const run = async (action: ThisMacAction): Promise<unknown> => {
    switch (action) {
      case "background-on":
      case "background-off":
        return agent.setBackground(action === "background-on");
      case "open-drive":
        return openItem(mac, reach, LocalComputerItem.DRIVE);
      case "open-drive-settings":
        return openItem(mac, reach, LocalComputerItem.FILE_SYSTEM_SETTINGS);
      case "open-background-settings":
        return openItem(mac, reach, LocalComputerItem.BACKGROUND_SETTINGS);
      case "hide-menu-bar":
        return show(false);
      default:
        return action satisfies never;
    }
  };

  return {
    show,
    act(action) {
      const note = notes[action] ?? "";
      // An earlier failure goes as soon as the person tries something else.
      state.failed = "";
      if (note) state.doing = note;
      mac.publish();
      void run(action)
        .catch((error: unknown) => {
          void mac.log("this-mac:action", { action, error: String(error) });
          state.failed =
            error instanceof ConnectError
              ? error.rawMessage
              : "Zumo couldn’t do that. Try again, or use This Mac in the app.";
        })
        .finally(() => {
          // Clears only its own note. If the drive is opened during a handover, its note is "", so
          // the line about the handover stays.
          if (state.doing === note) state.doing = "";
          mac.publishAnew();
        });
    },
  };
}
