/** Thousands of accents on one letter take minutes to draw. No language puts more than a few there. */
export function withoutPiledMarks(text: string): string {
  return text.replace(/(\p{M}{20})\p{M}+/gu, "$1");
}
