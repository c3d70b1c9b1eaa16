const { origin: host, digests: ownDigests } = __ASSETS__;
const origin = host || (typeof window === "undefined" ? "" : (window.zumoDesktop?.api ?? ""));

/** The address of a picture or font on the asset host. */
export function assetUrl(name: string, digests = ownDigests): string {
  const digest = digests[name];
  if (!digest) throw new Error(`No asset is named ${name}.`);
  return `${origin}/${digest}/${name}`;
}
