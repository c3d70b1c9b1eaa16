/** What people call a page: its own title, or else the name of its file. */
export function agentPageTitle(path: string, html = ""): string {
  const title = /<title[^>]*>([^<]{1,80})<\/title>/i.exec(html)?.[1]?.trim();
  if (title) return decoded(title);
  const name = path
    .slice(path.lastIndexOf("/") + 1)
    .replace(/\.html$/i, "")
    .replaceAll(/[-_]+/g, " ");
  return name ? name[0]!.toUpperCase() + name.slice(1) : "Interface";
}

/** A title may hold an ampersand, written as markup asks for. */
function decoded(text: string): string {
  return new DOMParser().parseFromString(text, "text/html").body.textContent;
}
