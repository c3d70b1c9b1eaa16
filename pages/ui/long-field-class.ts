/** In letters. What people write is mostly shorter. */
const mostShaped = 5000;

/** For a field, whose text can't be drawn in pieces as by `drawnText`: in a long one, no sign looks at its neighbours. */
export function longFieldClass(length: number): string | false {
  return length > mostShaped && "[font-kerning:none] [font-variant-ligatures:none]";
}
