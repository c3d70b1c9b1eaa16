/** Cuts Markdown where blank lines part it; what stands in a fence stays whole. */
export function splitMarkdownBlocks(text: string): readonly string[] {
  const blocks: string[] = [];
  let lines: string[] = [];
  let fence = "";
  const end = () => {
    if (lines.length) blocks.push(lines.join("\n"));
    lines = [];
  };
  for (const line of text.split("\n")) {
    if (!fence && !line.trim()) {
      end();
      continue;
    }
    const run = /^\s*(`{3,}|~{3,})/.exec(line)?.[1] ?? "";
    if (!fence) fence = run;
    else if (run.startsWith(fence)) fence = "";
    lines.push(line);
  }
  end();
  return blocks;
}
