import { spawn } from "node:child_process";
import type { DiskImage } from "./copy-facts.ts";

/**
 * What the volume and its disk are called comes from outside: the script takes both as arguments and looks
 * for them as they are, so that no name can become a command or a pattern.
 */
const script = `
while kill -0 "$1" 2>/dev/null; do sleep 0.1; done
for attempt in 1 2 3 4 5; do
  "$4" | /usr/bin/grep -qF -e "$2" || exit 0
  "$5" detach "$3" -quiet && exit 0
  sleep 1
done`;

/** Ejects a disk image once the process that runs from it has ended. */
export function ejectAfter(
  pid: number,
  { mounted, disk }: DiskImage,
  tools = { mount: "/sbin/mount", hdiutil: "/usr/bin/hdiutil" },
): void {
  const values = [String(pid), mounted, disk, tools.mount, tools.hdiutil];
  spawn("/bin/sh", ["-c", script, "sh", ...values], { detached: true, stdio: "ignore" })
    .on("error", () => {})
    .unref();
}
