import { botLooks } from "~/pages/base/look-media.ts";
import { siteAssetUrl } from "./pieces/site-asset-url.ts";

interface AudiencePicture {
  readonly image: string;
  /** Shown while the card is pointed at. */
  readonly animation: string;
}

/** The pictures of the navigation's cards, by the page that they lead to. */
export const audiencePictures = {
  "/for/creators": lookPicture(0),
  "/for/marketers": {
    image: siteAssetUrl("zumo-marketing.webp"),
    animation: siteAssetUrl("zumo-marketing-avatar.webp"),
  },
  "/for/agencies": {
    image: siteAssetUrl("zumo-customer-ops.webp"),
    animation: siteAssetUrl("zumo-customer-ops-avatar.webp"),
  },
  "/for/studios": lookPicture(2),
  "/for/brands": lookPicture(3),
  "/for/developers": lookPicture(4),
} as const;

function lookPicture(index: number): AudiencePicture {
  const { image, avatar } = botLooks[index]!.cutout;
  return { image, animation: avatar };
}
