/** In UTF-16 units, far more than there is room for. */
const mostRead = 5000;
const listItem = /^\s*(?:[-*+]|\d+\.)\s+/;

/** The words of a Markdown text without its marks, for a place with room for a few lines only. */
export function markdownToOneLine(text: string): string {
  let joined = "";
  let isAfterItem = false;
  for (const line of text.slice(0, mostRead).split("\n")) {
    const isItem = listItem.test(line);
    const words = line
      .replace(listItem, "")
      .replace(/^\s*#{1,6}\s+/, "")
      .replace(/!?\[([^\]]*)\]\([^)]*\)/g, "$1")
      .replace(/[*`~]|(?<!\w)_+|_+(?!\w)/g, "")
      .replace(/\s+/g, " ")
      .trim();
    if (!words) continue;
    joined += joined && (isItem || isAfterItem ? " · " : " ");
    joined += words;
    isAfterItem = isItem;
  }
  return joined;
}
