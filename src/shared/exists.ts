import { access } from "node:fs/promises";

/** Whether there is anything at a path. */
export function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  );
}
