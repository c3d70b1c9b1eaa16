import { readFileSync } from "node:fs";
import { join } from "node:path";
import plugin from "tailwindcss/plugin";

const styles = readFileSync(join(import.meta.dirname, "../pages/ui/styles.css"), "utf8");
const names = [...styles.matchAll(/^ {2}--ui-([\w-]+):/gm)].map(([, name]) => name!);

export default plugin(() => {}, {
  theme: { colors: Object.fromEntries(names.map((name) => [name, `var(--ui-${name})`])) },
});
