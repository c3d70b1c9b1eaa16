const escape = "\u001b";
const bell = "\u0007";
/** An escape that nothing ends is no escape. */
const longestEscape = 256;

/** What a terminal would have left of an output: no colours, and of lines written over and over the last state. */
export function cleanProcessOutput(text: string): string {
  const characters = Array.from(text);
  let done = "";
  let line = "";
  let isReturned = false;
  for (let index = 0; index < characters.length; index++) {
    const character = characters[index]!;
    if (character === escape) index = skipAnsiEscape(characters, index);
    else if (character === "\r") isReturned = true;
    else if (character === "\n") {
      done += `${line}\n`;
      line = "";
      isReturned = false;
    } else if (character === "\t" || character >= " ") {
      if (isReturned) line = "";
      isReturned = false;
      line += character;
    }
  }
  return done + line;
}

/** The place of the last character of the escape that begins at `start`. */
function skipAnsiEscape(characters: readonly string[], start: number): number {
  const kind = characters[start + 1];
  if (kind === undefined || kind === "\n") return start;
  if (kind === "[" || kind === "]") return endOfSequence(characters, start, kind);
  if ("()*+".includes(kind)) {
    const third = characters[start + 2];
    return third === undefined || third === "\n" ? start + 1 : start + 2;
  }
  return start + 1;
}

function endOfSequence(characters: readonly string[], start: number, kind: "[" | "]"): number {
  const limit = Math.min(start + 2 + longestEscape, characters.length);
  for (let index = start + 2; index < limit; index++) {
    const character = characters[index]!;
    if (character === "\n") return index - 1;
    if (kind === "[" && character >= "@" && character <= "~") return index;
    if (kind === "]" && character === bell) return index;
    if (kind === "]" && character === escape) return characters[index + 1] === "\\" ? index + 1 : index;
  }
  return limit - 1;
}
