import { writesPage } from "./shell-path.ts";

export interface HeredocPage {
  readonly text: string;
  /** It goes after what the file holds already. */
  readonly append: boolean;
}

const cdStart = /^\s*cd\s+(?:"([^\s"';&|]+)"|'([^\s"';&|]+)'|([^\s"';&|]+))\s*&&/;
const heredocStart = /<<(-?)\s*(?:"([A-Za-z_]\w*)"|'([A-Za-z_]\w*)'|([A-Za-z_]\w*))/;
const name = String.raw`(?:"([^\s"'<>;&|]+)"|'([^\s"'<>;&|]+)'|([^\s"'<>;&|]+))`;
const redirect = new RegExp(String.raw`(?:^|[^\d&>])(>>?)\s*${name}`);
const tee = new RegExp(String.raw`\btee\s+(-a\s+)?${name}`);

/** Finds the page in a shell command that writes it out in full, even while the command is still being streamed. */
export function extractHeredocPage(command: string, pagePath: string, cwd = ""): HeredocPage | undefined {
  const cdFolder = firstOf(cdStart.exec(command)?.slice(1));
  const lines = command.split("\n");
  let page: HeredocPage | undefined;
  for (let at = 0; at < lines.length; at++) {
    const start = heredocStart.exec(lines[at]!);
    if (!start) continue;
    const [, dash, ...words] = start;
    const delimiter = firstOf(words);
    const isEnd = (line: string): boolean => (dash ? line.replace(/^\t+/, "") : line) === delimiter;
    const end = lines.findIndex((line, index) => index > at && isEnd(line));
    const text = lines.slice(at + 1, end < 0 ? undefined : end).join("\n");
    const written = targetOf(lines[at]!);
    if (written && writesPage({ target: written.target, cwd, cdFolder }, pagePath))
      page =
        page && written.append
          ? { text: `${page.text}\n${text}`, append: page.append }
          : { text, append: written.append };
    if (end < 0) break;
    at = end;
  }
  return page;
}

function targetOf(line: string): { readonly target: string; readonly append: boolean } | undefined {
  const [, arrow, ...names] = redirect.exec(line) ?? [];
  if (arrow) return { target: firstOf(names), append: arrow === ">>" };
  const [whole, option, ...files] = tee.exec(line) ?? [];
  return whole === undefined ? undefined : { target: firstOf(files), append: option !== undefined };
}

function firstOf(found: readonly (string | undefined)[] = []): string {
  return found.find((one) => one !== undefined) ?? "";
}
