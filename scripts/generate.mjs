// Generates the API's code from its schema, only when the schema changed.
import { execFileSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = fileURLToPath(new URL("..", import.meta.url));
const schema = join(root, "packages/api/proto");
const stamp = join(root, "packages/api/gen/.digest");

const digest = createHash("sha256").update(readFileSync(join(root, "buf.gen.yaml")));
for (const file of readdirSync(schema, { recursive: true, encoding: "utf8" }).toSorted())
  if (file.endsWith(".proto")) digest.update(file).update(readFileSync(join(schema, file)));
const current = digest.digest("hex");

if (!existsSync(stamp) || readFileSync(stamp, "utf8") !== current) {
  const programs = join(root, "node_modules/.bin");
  const env = { ...process.env, PATH: `${programs}${delimiter}${process.env.PATH}` };
  execFileSync("buf", ["generate"], { cwd: root, env, stdio: "inherit" });
  mkdirSync(join(root, "packages/api/gen"), { recursive: true });
  writeFileSync(stamp, current);
}
