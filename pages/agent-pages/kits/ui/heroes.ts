import { aspectNumber } from "./aspects.ts";

/** Takes a hero's shape from its markup. */
export function bindHero(hero: HTMLElement): void {
  const { aspect } = hero.dataset;
  const { style } = hero;
  if (aspect && !style.getPropertyValue("--ar")) style.setProperty("--ar", aspect.replace(":", " / "));
  const ratio = aspectNumber(style.getPropertyValue("--ar"));
  if (ratio && !style.getPropertyValue("--arn")) style.setProperty("--arn", ratio.toFixed(4));
}

/** Gives the hero the shape of what it shows, as soon as that is known. */
export function bindHeroMedia(media: HTMLElement): void {
  const isVideo = media instanceof HTMLVideoElement;
  const shape = () => {
    const hero = media.closest<HTMLElement>(".zk-hero");
    const { naturalWidth: pictureWidth, naturalHeight: pictureHeight } = media as HTMLImageElement;
    const width = isVideo ? media.videoWidth : pictureWidth;
    const height = isVideo ? media.videoHeight : pictureHeight;
    if (!width || !height) return;
    hero?.style.setProperty("--ar", `${width} / ${height}`);
    hero?.style.setProperty("--arn", (width / height).toFixed(4));
  };
  shape();
  media.addEventListener(isVideo ? "loadedmetadata" : "load", shape);
}
