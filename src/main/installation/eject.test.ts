/*
 * Runs the real shell script of ejectAfter against a fake mount and hdiutil in a temporary folder,
 * with a sleep process as the app. Volume names full of shell syntax must reach the script as
 * plain data, and the disk may be detached only after the process has ended.
 */
import { spawn } from "node:child_process";
import { mkdtemp, readdir, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { ejectAfter } from "./eject.ts";

test.concurrent.each(["Zumo", "$(touch x)", '"; touch x; "', "Z*mo 1", "-v"])(
  "a volume named %s is ejected once the app has ended, and its name stays a name",
  async (name) => {
    const folder = await mkdtemp(join(tmpdir(), "eject-"));
    const tool = async (file: string, script: string) => {
      await writeFile(join(folder, file), `#!/bin/sh\ncd "${folder}"\n${script}\n`, { mode: 0o755 });
      return join(folder, file);
    };
    const mounted = `/dev/disk4s1 on /Volumes/${name} (`;
    await writeFile(join(folder, "table"), `/dev/disk5s1 on /Volumes/Zzmo 1 (hfs)\n${mounted}hfs, local)\n`);
    const tools = {
      mount: await tool("mount", "cat table"),
      // Refuses once, as a disk in use does.
      hdiutil: await tool("hdiutil", 'echo "$@" >> calls; [ $(wc -l < calls) -gt 1 ]'),
    };
    const app = spawn("/bin/sleep", ["60"]);
    ejectAfter(app.pid!, { point: "", disk: "/dev/disk4", mounted, writable: false }, tools);
    // The process still runs, so the script is held in its kill -0 loop and hdiutil hasn't been
    // called.
    expect(await readdir(folder)).not.toContain("calls");
    app.kill();
    // The first call leaves one line in calls, so hdiutil fails; the second leaves two and
    // succeeds, which ends the loop.
    await vi.waitFor(async () =>
      expect(await readFile(join(folder, "calls"), "utf8")).toBe("detach /dev/disk4 -quiet\n".repeat(2)),
    );
    expect((await readdir(folder)).toSorted()).toEqual(["calls", "hdiutil", "mount", "table"]);
    await rm(folder, { recursive: true });
  },
);
