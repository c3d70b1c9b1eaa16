/*
 * Turns the `--ui-` variables declared in tokens.css into Tailwind colors: `--ui-x` becomes the
 * color `x`, read as `var(--ui-x)`.
 */
import { readFileSync } from "node:fs";
import { join } from "node:path";
import plugin from "tailwindcss/plugin";

const tokens = readFileSync(join(import.meta.dirname, "../pages/ui/tokens.css"), "utf8");
const names = [...tokens.matchAll(/^ {2}--ui-([\w-]+):/gm)].map(([, name]) => name!);

export default plugin(() => {}, {
  theme: { colors: Object.fromEntries(names.map((name) => [name, `var(--ui-${name})`])) },
});
