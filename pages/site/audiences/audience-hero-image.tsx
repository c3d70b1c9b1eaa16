/*
 * Shows the large team picture for one audience, looked up in a fixed table by the audience's
 * name. The table is built when the module loads, addresses included, so rendering is no more than
 * a lookup.
 */
import { siteAssetUrl } from "../pieces/site-asset-url.ts";
import type { Audience } from "../site-audiences.ts";

/**
 * The Record type asks for an entry for each Audience, so adding an audience without a picture and
 * its alternative text fails the type check.
 */
const audienceHeroPictures: Readonly<Record<Audience, { readonly src: string; readonly alt: string }>> = {
  creators: {
    src: siteAssetUrl("zumo-creators-team-v1.webp"),
    alt: "Six Zumo agents working as a film crew, directing, filming, lighting, recording sound, and editing",
  },
  marketers: {
    src: siteAssetUrl("zumo-marketers-team-v2.webp"),
    alt: "Zumo agents planning a product launch, photographing a handbag, and making campaign variations",
  },
  agencies: {
    src: siteAssetUrl("zumo-agencies-team-v2.webp"),
    alt: "Zumo agents developing client creative with moodboards, sketches, a product shoot, and a finished portfolio",
  },
  studios: {
    src: siteAssetUrl("zumo-studios-team-v2.webp"),
    alt: "Zumo agents building and filming a miniature city together, with a world guide and a rooftop train",
  },
  brands: {
    src: siteAssetUrl("zumo-brands-team-v2.webp"),
    alt: "Zumo agents running a content factory, turning products on a conveyor into photos and campaign assets",
  },
  developers: {
    src: siteAssetUrl("zumo-developers-team-v1.webp"),
    alt: "Zumo agents connecting code, cloud computers, rendering, and finished creative files",
  },
};

/** The page's largest picture: the browser fetches it first. */
export function AudienceHeroImage({ audience }: { readonly audience: Audience }) {
  // Needs no fallback, since the type leaves no audience without an entry.
  const { src, alt } = audienceHeroPictures[audience];
  // One size serves the whole table. The attributes give the browser the shape before the file
  // arrives: at a width of 1024 pixels it keeps about 434 free, so the text below doesn't jump.
  return (
    <img
      src={src}
      alt={alt}
      width={2048}
      height={869}
      fetchPriority="high"
      className="mx-auto mt-6 h-auto w-full max-w-5xl rounded-3xl object-contain"
    />
  );
}
