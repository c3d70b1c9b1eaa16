/** In letters. Ordinary messages are shorter. */
const mostShaped = 5000;

/**
 * For a text of any length. The app's font shapes signs by their neighbours, and in a long row of brackets the browser
 * compares each with all others.
 */
export function longTextClass(text: string): string | false {
  return text.length > mostShaped && "[font-variant-ligatures:no-contextual]";
}
