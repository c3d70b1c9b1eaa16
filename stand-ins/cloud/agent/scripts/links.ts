/** A file, as people mention it. */
export function link(path: string): string {
  const inPlace = path.replace(/^\//, "");
  return `[${inPlace.split("/").at(-1)}](file:${inPlace.split("/").map(encodeURIComponent).join("/")})`;
}
