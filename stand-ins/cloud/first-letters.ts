/** The beginning of a text. Half of an emoji isn't text: no answer of the service could hold it. */
export function firstLetters(text: string, most: number): string {
  return Array.from(text).slice(0, most).join("");
}

/** The whole text, or as much of it as fits with a "…". */
export function shortened(text: string, most: number): string {
  const start = firstLetters(text, most);
  return start === text ? text : `${firstLetters(start, most - 1).trimEnd()}…`;
}
