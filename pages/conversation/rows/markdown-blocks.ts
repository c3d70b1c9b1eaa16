/** A list goes on after a blank line: its items must not become lists of their own. */
const itemPattern = /^ {0,3}(?:[-*+]|\d+[.)])\s/;

/** Cuts Markdown where blank lines part it; what stands in a fence or in one list stays whole. */
export function splitMarkdownBlocks(text: string): readonly string[] {
  const blocks: string[] = [];
  let lines: string[] = [];
  let blanks = 0;
  let fence = "";
  for (const line of text.split("\n")) {
    if (!fence && !line.trim()) {
      blanks += 1;
      continue;
    }
    if (blanks && lines.length) {
      const isList = itemPattern.test(lines[0]!);
      if (isList && (itemPattern.test(line) || /^\s{2,}/.test(line))) lines.push("\n".repeat(blanks - 1));
      else {
        blocks.push(lines.join("\n"));
        lines = [];
      }
    }
    blanks = 0;
    const run = /^\s*(`{3,}|~{3,})/.exec(line)?.[1] ?? "";
    if (!fence) fence = run;
    else if (run.startsWith(fence)) fence = "";
    lines.push(line);
  }
  if (lines.length) blocks.push(lines.join("\n"));
  return blocks;
}
