import { spawn } from "node:child_process";
import { dirname, join } from "node:path";
import type { ToolOutput } from "~/src/shared/tools.ts";
import { readJson, writeJson } from "./json-file.ts";
import { signal } from "./signal.ts";
import { changeMac, readMac } from "./state.ts";

interface Item {
  readonly status: string;
  readonly program: string;
  /** launchd has forgotten it, while the system's settings still show it as on. */
  readonly isLost?: boolean;
}

type Items = Readonly<Record<string, Item>>;

/** The background agents that apps registered, run by launchd: "kickstart LABEL", "kill SIGNAL LABEL", "print LABEL". */
export function launchctl(
  [command, ...rest]: readonly string[],
  mac: string,
): Partial<ToolOutput> & { readonly status?: number } {
  const name = rest.at(-1)!.split("/").at(-1)!;
  const program = agentProgram(mac, name);
  if (!program || readMac(mac).isUnloaded || readItems(mac)[`${name}.plist`]?.isLost)
    return { status: 113, stderr: `Could not find service "${name}" in domain for user gui\n` };
  const pid = readMac(mac).agentPids[name];
  const isRunning = pid !== undefined && signal(pid);
  if (command === "kill" && isRunning) signal(pid, "SIGTERM");
  if (command === "kickstart" && !isRunning) startAgent(mac, name, program);
  return {};
}

/** The daemon of a registered agent: it lies beside the app's own program. */
export function agentProgram(mac: string, name: string): string | undefined {
  const item = readItems(mac)[`${name}.plist`];
  return item?.status === "enabled" ? join(dirname(item.program), "zmd") : undefined;
}

export function startAgent(mac: string, name: string, program: string): void {
  const { pid } = spawn(program, ["--background", name], { detached: true, stdio: "ignore" });
  changeMac(mac, ({ agentPids }) => ({ agentPids: { ...agentPids, [name]: pid! } }));
}

/** launchd loses the agents that run now, as it may after an update of the system. */
export function loseAgents(mac: string): void {
  for (const pid of Object.values(readMac(mac).agentPids)) signal(pid, "SIGKILL");
  changeItems(mac, (item) => ({ ...item, isLost: true }));
}

/** In System Settings the person allows what waits for them. */
export function allowAgents(mac: string): void {
  changeItems(mac, (item) => (item.status === "requires-approval" ? { ...item, status: "enabled" } : item));
}

function changeItems(mac: string, change: (item: Item) => Item): void {
  const items = Object.entries(readItems(mac)).map(([name, item]) => [name, change(item)]);
  writeJson(itemsFile(mac), Object.fromEntries(items));
}

function readItems(mac: string): Items {
  return (readJson(itemsFile(mac)) as Items | undefined) ?? {};
}

function itemsFile(mac: string): string {
  return join(mac, "login-items.json");
}
