import { tmpdir } from "node:os";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { startCloud } from "./start-cloud.ts";

// Prints one line of JSON, {"api": its origin}, once it answers, and then a line for each mail that it sends.
const { values } = parseArgs({
  options: {
    port: { type: "string", default: "0" },
    data: { type: "string" },
    pace: { type: "string", default: "1" },
  },
});
const running = await startCloud({
  port: Number(values.port),
  data: values.data ?? join(tmpdir(), "zumo-cloud"),
  pace: Number(values.pace),
  past: true,
  tell: console.log,
});
console.log(JSON.stringify({ api: running.origin }));

for (const signal of ["SIGINT", "SIGTERM"] as const)
  process.once(signal, () => void running.close().then(() => process.exit(0)));
