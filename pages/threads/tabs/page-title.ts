import type { PresentedUi } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { shownName } from "~/pages/base/shown-name.ts";
import { shownNameOf } from "~/pages/repositories/path-names.ts";

/** What people call a page: its own title, or else the name of its file. */
export function agentPageTitle(path: string, html = ""): string {
  const title = titleIn(html);
  const own = title && shownName(decoded(title));
  if (own) return own;
  const name = shownNameOf(path)
    .replace(/\.html$/i, "")
    .replaceAll(/[-_]+/g, " ");
  return name ? name[0]!.toUpperCase() + name.slice(1) : "Interface";
}

/** The title that the agent last gave a page when it presented it; empty for none. */
export function presentedTitle(presented: readonly Pick<PresentedUi, "title">[]): string {
  return shownName(presented.findLast(({ title }) => title)?.title ?? "");
}

const longestTitle = 80;

/** What the first title says, unless it is an essay. Looks at each letter once, as a page may be full of unfinished tags. */
function titleIn(html: string): string {
  const start = html.search(/<title[\s>]/i);
  const from = start < 0 ? 0 : html.indexOf(">", start) + 1;
  if (from === 0) return "";
  const end = html.indexOf("<", from);
  const isClosed = html.slice(end, end + "</title>".length).toLowerCase() === "</title>";
  return isClosed && end - from <= longestTitle ? html.slice(from, end).trim() : "";
}

/** A title may hold an ampersand, written as markup asks for. */
function decoded(text: string): string {
  return new DOMParser().parseFromString(text, "text/html").body.textContent;
}
