import type { MenuItemConstructorOptions } from "electron";
import type { ThisMacAction, ThisMacSummary } from "~/src/shared/engine-messages.ts";

export interface TrayActions {
  readonly act: (action: ThisMacAction) => void;
  readonly open: () => void;
}

/** The menu of the menu-bar item. While the engine restarts, what it would carry out can't be chosen. */
export function trayMenu(
  mac: ThisMacSummary,
  restarting: boolean,
  { act, open }: TrayActions,
): MenuItemConstructorOptions[] {
  const separator = { type: "separator" } as const;
  const item = (label: string, action: ThisMacAction, enabled = true): MenuItemConstructorOptions => ({
    label,
    enabled,
    click: () => act(action),
  });
  const status = restarting
    ? ["Restarting Zumo…"]
    : [mac.runtime, ...[mac.drive, mac.pending, mac.error].filter(Boolean)];

  return [
    ...status.map(line),
    separator,
    { label: "Open Zumo", click: open },
    item("Open ~/Zumo", "open-drive", mac.mounted && !restarting),
    ...(mac.enable && !restarting
      ? [item("Turn On the Drive in System Settings…", "open-drive-settings")]
      : []),
    separator,
    ...(mac.background === "none"
      ? []
      : [
          {
            label: "Keep Connected After Quitting",
            type: "checkbox" as const,
            checked: mac.background !== "off",
            enabled: !mac.pending && !restarting,
            click: ({ checked }: { readonly checked: boolean }) =>
              act(checked ? "background-on" : "background-off"),
          },
        ]),
    ...(mac.background === "approval" && !restarting
      ? [item("Allow in System Settings…", "open-background-settings")]
      : []),
    ...(mac.background === "next-login" ? [line("In the background from your next login")] : []),
    item("Hide from Menu Bar", "hide-menu-bar", !restarting),
    separator,
    { label: "Quit Zumo", role: "quit" },
  ];
}

function line(label: string): MenuItemConstructorOptions {
  return { label, enabled: false };
}
