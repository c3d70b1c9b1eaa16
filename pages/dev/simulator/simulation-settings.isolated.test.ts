/*
 * Checks how the settings of a simulation come from the page's address and its storage. Each call
 * of startPage stands for a new page: it stubs the globals, then imports a fresh copy of the
 * module.
 */
import { afterEach, expect, test, vi } from "vitest";

afterEach(() => vi.unstubAllGlobals());

type Stored = Readonly<Record<string, string>> | "refused";

async function startPage(search: string, stored: Stored) {
  // The module reads the address while it is evaluated and then keeps its settings, so the old
  // copy has to go, and the stubs have to stand before the import.
  vi.resetModules();
  vi.stubGlobal("location", { search });
  vi.stubGlobal("window", {
    // A getter, so that merely touching the storage throws, before any key is asked for.
    get localStorage() {
      if (stored === "refused") throw new Error("The storage is closed.");
      return { getItem: (key: string) => stored[key] ?? null };
    },
  });
  const { simulationSettings } = await import("./simulation-settings.ts");
  return simulationSettings;
}

const failed = { "zumo.debug.state": "task-failed" };

test.each<[search: string, stored: Stored, state: string, mac: string]>([
  ["?simulate=main-idle", failed, "main-idle", ""],
  ["", failed, "task-failed", ""],
  ["?simulate=", failed, "task-failed", ""],
  // An unknown state in the address isn't replaced by the stored one.
  ["?simulate=Main-Idle", failed, "", ""],
  ["", { "zumo.debug.mac": "kept" }, "", "kept"],
  ["", { "zumo.debug.mac": "kept " }, "", ""],
  ["", { "zumo.debug.mac": "New" }, "", ""],
  ["?simulate=main-idle", "refused", "main-idle", ""],
])("“%s” with %j stored plays the state “%s” and the Mac “%s”", async (search, stored, state, mac) => {
  const simulationSettings = await startPage(search, stored);
  expect(simulationSettings()).toMatchObject({ state, mac });
});

test("a page keeps to what it plays, whatever is stored meanwhile", async () => {
  const stored: Record<string, string> = { ...failed };
  const simulationSettings = await startPage("", stored);
  const first = simulationSettings();
  stored["zumo.debug.state"] = "main-idle";
  // Identity matters here: an equal record that was read anew would fail.
  expect(simulationSettings()).toBe(first);
});
