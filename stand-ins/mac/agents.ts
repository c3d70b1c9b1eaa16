import { spawn } from "node:child_process";
import { dirname, join } from "node:path";
import type { ToolOutput } from "~/src/shared/tools.ts";
import { readJson, writeJson } from "./json-file.ts";
import { signal } from "./signal.ts";
import { changeMac, readMac } from "./state.ts";

type Fault = "lost" | "stuck";

interface Item {
  readonly status: string;
  readonly program: string;
  /** The system's settings show it as on, but launchd has forgotten it, or can't start it. */
  readonly fault?: Fault;
}

type Items = Readonly<Record<string, Item>>;

/** The background agents that apps registered, run by launchd: "kickstart LABEL", "kill SIGNAL LABEL", "print LABEL". */
export function launchctl(
  [command, ...rest]: readonly string[],
  mac: string,
): Partial<ToolOutput> & { readonly status?: number } {
  const name = rest.at(-1)!.split("/").at(-1)!;
  const program = agentProgram(mac, name);
  const fault = readItems(mac)[`${name}.plist`]?.fault;
  if (!program || readMac(mac).isUnloaded || fault === "lost")
    return { status: 113, stderr: `Could not find service "${name}" in domain for user gui\n` };
  const pid = readMac(mac).agentPids[name];
  const isRunning = pid !== undefined && signal(pid);
  if (command === "kill" && isRunning) signal(pid, "SIGTERM");
  if (command === "kickstart" && !isRunning && fault)
    return { status: 5, stderr: `Could not kickstart service "${name}": 5: Input/output error\n` };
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

/** The agents that run now end, and launchd has lost them or can't start them, as after an update of the system. */
export function breakAgents(mac: string, fault: Fault): void {
  for (const pid of Object.values(readMac(mac).agentPids)) signal(pid, "SIGKILL");
  changeItems(mac, (item) => ({ ...item, fault }));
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
