/** The kits that a page can build on, in the order in which they load. */
export type AgentKit = "ui" | "scene" | "motion";

const kitWords = /<meta\s+name=["']?zumo-(?:ui|kit)["']?\s+content=["']?([\w\s,-]{1,64})/i;
const model = /\sdata-(?:model|look)\s*=\s*(?:"[^"]*|'[^']*|[^\s"'>]*)\.gl(?:b|tf)["'\s>]/i;
const uiSigns = /(?<![\w-])zk-[a-z]|\bZumo\.[a-z]|\sdata-icon\b/;

/** Finds the kits that a page needs from its text. */
export function detectAgentKits(html: string): readonly AgentKit[] {
  const words = kitWords.exec(html)?.[1]?.split(/[\s,]+/) ?? [];
  const motion = words.includes("motion");
  const scene = words.includes("scene") || (!motion && model.test(html));
  const ui = !motion && (scene || uiSigns.test(html));
  return [
    ...(ui ? ["ui" as const] : []),
    ...(scene ? ["scene" as const] : []),
    ...(motion ? ["motion" as const] : []),
  ];
}
