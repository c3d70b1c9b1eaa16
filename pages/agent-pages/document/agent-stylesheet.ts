import theme from "~/pages/ui/tokens.css?raw";

/**
 * The app's design tokens for pages that can't load its styles. They are taken from the theme's own text; what the app
 * draws with them, its classes and base rules, stays behind.
 */
export const agentCSS = tokensOf(theme);

function tokensOf(source: string): string {
  const blocks = topLevelBlocks(source.replace(/\/\*[\s\S]*?\*\//g, ""));
  const roots: string[] = [];
  const kept: string[] = [];
  for (const block of blocks) {
    const prelude = preludeOf(block);
    if (/^@theme (inline|static)$/.test(prelude))
      roots.push(...declarationsOf(block).filter((line) => !/^\s*--([\w-]+-\*|color-[\w-]+)\s*:/.test(line)));
    else if (/^:root(\[[^\]]*\])?$/.test(prelude))
      kept.push(`${prelude} {\n${declarationsOf(block).join("\n")}\n}`);
    else if (/^@(property|keyframes)\b/.test(prelude) || isRootChange(prelude, block)) kept.push(block);
  }
  return `@layer theme{:root{${roots.join("\n")}}\n${kept.join("\n")}}`;
}

/** Tokens that change with the window or the pointer. */
function isRootChange(prelude: string, block: string): boolean {
  return /^@media\s*\((pointer|max-width)/.test(prelude) && /^\s*:root \{/m.test(block);
}

function topLevelBlocks(source: string): readonly string[] {
  const blocks: string[] = [];
  let depth = 0;
  let start = 0;
  for (let at = 0; at < source.length; at++) {
    if (source[at] === "{") depth++;
    if (source[at] !== "}" || --depth > 0) continue;
    blocks.push(withoutStatements(source.slice(start, at + 1)));
    start = at + 1;
  }
  return blocks;
}

/** Drops imports and other rules without a block that stand before the one with it. */
function withoutStatements(block: string): string {
  const end = block.lastIndexOf(";", block.indexOf("{"));
  return block.slice(end + 1).trim();
}

function preludeOf(block: string): string {
  return block.slice(0, block.indexOf("{")).trim();
}

/** The custom properties and the colour scheme that the block itself declares, each with all its lines. */
function declarationsOf(block: string): readonly string[] {
  const taken: string[] = [];
  let depth = 0;
  let isOpen = false;
  for (const line of block.split("\n")) {
    if (isOpen || (depth === 1 && /^\s*(--[\w-*]+|color-scheme)\s*:/.test(line))) {
      if (isOpen) taken.push(`${taken.pop()}\n${line}`);
      else taken.push(line);
      isOpen = !/;\s*$/.test(line);
    }
    depth += (line.match(/\{/g) ?? []).length - (line.match(/\}/g) ?? []).length;
  }
  return taken;
}
