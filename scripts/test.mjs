// Everything that must hold, from a fresh clone: types, lint and layers, tests, and the app as it ships.
import { spawnSync } from "node:child_process";
import { setUp } from "./setup.mjs";

setUp();
for (const step of ["check", "unit", "browser", "build", "e2e"]) {
  console.log(`\n── ${step}`);
  const { status } = spawnSync("npm", ["run", "--silent", step], { stdio: "inherit" });
  if (status !== 0) process.exit(status ?? 1);
}
