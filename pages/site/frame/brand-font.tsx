import { assetUrl } from "~/pages/base/assets.ts";

const brandFont = "Vezeve-Variable.woff2";

/** The display font starts to load with the page, not with the first text that is set in it. */
export function BrandFontPreload() {
  return (
    <>
      <link rel="preload" as="font" type="font/woff2" href={assetUrl(brandFont)} crossOrigin="anonymous" />
      <FontFace family="Vezeve" file={brandFont} />
    </>
  );
}

/** Makes a font of the asset host known, also without scripts. Until it is there, the next family shows. */
export function FontFace({ family, file }: { readonly family: string; readonly file: string }) {
  return (
    <style href={file} precedence="fonts">
      {`@font-face{font-family:${family};src:url(${assetUrl(file)});font-weight:100 900;font-display:swap}`}
    </style>
  );
}
