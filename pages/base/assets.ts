/** Where the asset host is and what it holds; the build fills it in. */
declare const __ASSETS__: { readonly origin: string; readonly digests: Readonly<Record<string, string>> };

const origin = __ASSETS__.origin || (typeof window === "undefined" ? "" : (window.zumoDesktop?.api ?? ""));

/** The address of a picture or font on the asset host. */
export function assetUrl(name: string): string {
  const digest = __ASSETS__.digests[name];
  if (!digest) throw new Error(`No asset is named ${name}.`);
  return `${origin}/${digest}/${name}`;
}
