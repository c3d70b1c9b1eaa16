const leastText = 24;

/** A page as far as it is written, without what makes no sense before its end has come. */
export function cutPartialHtml(text: string): string {
  let cut = text;
  for (const { index, 1: name } of text.matchAll(/<(script|style|textarea|title|template)\b/gi))
    if (!new RegExp(`</${name}\\s*>`, "i").test(text.slice(index))) {
      cut = text.slice(0, index);
      break;
    }
  const comment = cut.indexOf("<!--", cut.lastIndexOf("-->") + 1);
  if (comment >= 0) cut = cut.slice(0, comment);
  return cut.replace(/<[^>]*$/, "").replace(/&[#\w]*$/, "");
}

/** What a person can already look at; empty while there is nothing to see. */
export function showablePage(text: string): string {
  const cut = cutPartialHtml(text);
  const start = cut.search(/<body[\s>]/i);
  if (start < 0) return "";
  const body = cut
    .slice(start)
    .replace(/<(script|style)\b[^>]*>[\s\S]*?(?:<\/\1\s*>|$)/gi, "")
    .replace(/<header\b[^>]*\bzk-page-head\b[^>]*>[\s\S]*?(?:<\/header\s*>|$)/i, "");
  if (/<(?:img|canvas|svg|video)[\s>]/i.test(body)) return cut;
  const words = body
    .replace(/<[^>]*(?:>|$)/g, " ")
    .replace(/\s+/g, " ")
    .trim();
  return words.length >= leastText ? cut : "";
}

/** Tells equal pages without comparing them whole. */
export function pageContentKey(text: string): string {
  const trimmed = text.trimEnd();
  let hash = 2_166_136_261;
  for (let index = 0; index < trimmed.length; index++)
    hash = Math.imul(hash ^ trimmed.charCodeAt(index), 16_777_619);
  return `${(hash >>> 0).toString(36)}-${trimmed.length}`;
}
