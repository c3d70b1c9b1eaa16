/** What a colour of the theme is right now: a canvas can't draw with variables. */
export function resolveCssColor(element: Element, variable: string): string {
  const probe = document.createElement("span");
  probe.hidden = true;
  probe.style.color = `var(${variable})`;
  element.append(probe);
  const { color } = getComputedStyle(probe);
  probe.remove();
  return color;
}
