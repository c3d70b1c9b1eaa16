/** The first element that the markup describes. */
export function elementFrom(markup: string): HTMLElement {
  const template = document.createElement("template");
  template.innerHTML = markup.trim();
  return template.content.firstElementChild as HTMLElement;
}

export function find(selector: string, root: ParentNode = document): HTMLElement | null {
  return root.querySelector<HTMLElement>(selector);
}

export function findAll(selector: string, root: ParentNode = document): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(selector)];
}

const characterNames: Readonly<Record<string, string>> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

export function escaped(value: string | number | boolean | null | undefined): string {
  return String(value ?? "").replace(/[&<>"']/g, (character) => characterNames[character]!);
}

type AttributeValue = string | number | boolean | undefined | null;

/**
 * Attributes as markup, with a space before each. One that is true stands without a value; one that is false or absent
 * is left out. A value may hold markup of its own, but can't end its quotes.
 */
export function attributes(values: Readonly<Record<string, AttributeValue>>): string {
  return Object.entries(values)
    .filter(([, value]) => value !== undefined && value !== null && value !== false)
    .map(([name, value]) =>
      value === true ? ` ${name}` : ` ${name}="${String(value).replaceAll('"', "&quot;")}"`,
    )
    .join("");
}

/** An element as markup. What stands in it is markup already. */
export function element(
  name: string,
  values: Readonly<Record<string, AttributeValue>>,
  ...content: readonly string[]
): string {
  const start = `<${name}${attributes(values)}>`;
  return name === "img" ? start : `${start}${content.join("")}</${name}>`;
}

/** Custom properties for a style attribute, or nothing where none is set. */
export function styles(values: Readonly<Record<string, AttributeValue>>): string | undefined {
  const set = Object.entries(values).filter(([, value]) => value !== undefined && value !== "");
  return set.length > 0 ? set.map(([name, value]) => `${name}:${value}`).join(";") : undefined;
}
