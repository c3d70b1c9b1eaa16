const origin = __ASSETS__.origin || (typeof window === "undefined" ? "" : (window.zumoDesktop?.api ?? ""));

/** The address of a picture or font on the asset host. */
export function assetUrl(name: string): string {
  const digest = __ASSETS__.digests[name];
  if (!digest) throw new Error(`No asset is named ${name}.`);
  return `${origin}/${digest}/${name}`;
}
