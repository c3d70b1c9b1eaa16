const leastText = 24;

// Each step of a stream goes through all of its text, and a page can hold anything: no search begins again and again.

/** A page as far as it is written, without what makes no sense before its end has come. */
export function cutPartialHtml(text: string): string {
  let cut = text.slice(0, firstUnclosed(text));
  cut = cut.slice(0, placeAfterLast(cut, "<!--", "-->"));
  cut = cut.slice(0, placeAfterLast(cut, "<", ">"));
  return cut.replace(/&[#\w]*$/, "");
}

/** Where the first element begins that is nothing without its end; the text's length when all have theirs. */
function firstUnclosed(text: string): number {
  const ends = new Map<string, number>();
  for (const { index, 1: written } of text.matchAll(/<(script|style|textarea|title|template)\b/gi)) {
    const name = written!.toLowerCase();
    if ((ends.get(name) ?? -1) > index) continue;
    const end = new RegExp(`</${name}\\s*>`, "gi");
    end.lastIndex = index;
    const found = end.exec(text);
    if (!found) return index;
    ends.set(name, found.index);
  }
  return text.length;
}

/** Where something opens after all that was closed; the text's length when nothing does. */
function placeAfterLast(text: string, opening: string, closing: string): number {
  const place = text.indexOf(opening, text.lastIndexOf(closing) + 1);
  return place < 0 ? text.length : place;
}

/** What a person can already look at; empty while there is nothing to see. */
export function showablePage(text: string): string {
  const cut = cutPartialHtml(text);
  const start = cut.search(/<body[\s>]/i);
  if (start < 0) return "";
  const body = withoutPageHead(
    cut.slice(start).replace(/<(script|style)\b[^>]*>[\s\S]*?(?:<\/\1\s*>|$)/gi, ""),
  );
  if (/<(?:img|canvas|svg|video)[\s>]/i.test(body)) return cut;
  const words = body
    .replace(/<[^>]*(?:>|$)/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  return words.length >= leastText ? cut : "";
}

function withoutPageHead(body: string): string {
  for (const { index, 0: tag } of body.matchAll(/<header\b[^<>]*>/gi))
    if (/\bzk-page-head\b/.test(tag)) {
      const rest = body.slice(index);
      const end = /<\/header\s*>/i.exec(rest);
      return body.slice(0, index) + (end ? rest.slice(end.index + end[0].length) : "");
    }
  return body;
}

/** Tells equal pages without comparing them whole. */
export function pageContentKey(text: string): string {
  const trimmed = text.trimEnd();
  let hash = 2_166_136_261;
  for (let index = 0; index < trimmed.length; index++)
    hash = Math.imul(hash ^ trimmed.charCodeAt(index), 16_777_619);
  return `${(hash >>> 0).toString(36)}-${trimmed.length}`;
}
