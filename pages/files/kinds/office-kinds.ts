const kinds: ReadonlyMap<string, "deck" | "document" | "sheet"> = new Map([
  ["pptx", "deck"],
  ["key", "deck"],
  ["docx", "document"],
  ["pages", "document"],
  ["xlsx", "sheet"],
  ["numbers", "sheet"],
  ["csv", "sheet"],
  ["tsv", "sheet"],
]);

/** Which of the office programs a file's name belongs to. */
export function officeDocKind(name: string): "deck" | "document" | "sheet" | undefined {
  return kinds.get(name.slice(name.lastIndexOf(".") + 1).toLowerCase());
}
