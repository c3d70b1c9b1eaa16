import { assetUrl } from "~/pages/base/assets.ts";

/** The address of a file that only the public site shows. */
export function siteAssetUrl(name: string): string {
  return assetUrl(name, __SITE_ASSETS__);
}
