/** Macs hand over "é" as a letter and its accent. Files have it as one, so that names that look the same are the same. */
export function composedName(name: string): string {
  return name.normalize("NFC");
}
