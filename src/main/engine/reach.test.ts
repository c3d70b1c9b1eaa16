import { expect, test } from "vitest";
import { folderProbe } from "./reach.ts";

test("a probe on its way answers for its own folder only", async () => {
  const opened: string[] = [];
  const settle = new Map<string, (code: string | undefined) => void>();
  const reach = folderProbe(
    () => Promise.resolve(),
    (folder) =>
      new Promise((resolve, reject) => {
        opened.push(folder);
        settle.set(folder, (code) => (code ? reject(Object.assign(new Error(code), { code })) : resolve()));
      }),
  );
  const results = Promise.all([reach("/a"), reach("/b"), reach("/a"), reach("/c")]);
  settle.get("/a")!("EPERM");
  settle.get("/b")!(undefined);
  settle.get("/c")!("ENOENT");
  expect(await results).toEqual(["declined", "allowed", "declined", undefined]);
  expect(opened).toEqual(["/a", "/b", "/c"]);
  void reach("/a");
  expect(opened).toHaveLength(4);
});
