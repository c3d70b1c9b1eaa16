/** Signals a process; false when it has ended. Without a signal it only looks. */
export function signal(pid: number, kind: NodeJS.Signals | 0 = 0): boolean {
  try {
    return process.kill(pid, kind);
  } catch {
    return false;
  }
}
