/** Puts the words of a list between its parts: "one, two and three". */
export function joinWithAnd<Part>(parts: readonly Part[]): readonly (Part | string)[] {
  return parts.flatMap((part, index) => {
    if (index === 0) return [part];
    return [index === parts.length - 1 ? " and " : ", ", part];
  });
}
