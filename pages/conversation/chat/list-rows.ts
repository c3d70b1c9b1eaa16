// A conversation's rows lie in sections, so that the browser needn't look at each of them whenever one grows.

export function findLastRow(list: Element, fits: (row: Element) => boolean): Element | undefined {
  for (let section = list.lastElementChild; section; section = section.previousElementSibling)
    for (let row = section.lastElementChild; row; row = row.previousElementSibling) if (fits(row)) return row;
  return undefined;
}

/** The rows that have not been scrolled out at the top, from there on. */
export function rowsBelowTop(list: Element): readonly Element[] {
  const { top } = list.getBoundingClientRect();
  const isBelow = (element: Element): boolean => {
    const { bottom, height } = element.getBoundingClientRect();
    return height > 0 && bottom > top;
  };
  const sections = [...list.children];
  const first = sections.findIndex(isBelow);
  return first < 0
    ? []
    : sections.slice(first, first + 2).flatMap(({ children }) => [...children].filter(isBelow));
}
