import { withoutSlash } from "./workspace-path.ts";

const piecePage = /^\/?motion\/[^/]+\/index\.html$/;
const renderedVideo = /^\/(motion\/[^/]+)\/renders\/[^/]+\.(?:mp4|m4v|mov|webm)$/i;

/** Whether a page is a motion piece: it lies in a folder of its own under "motion". */
export function isMotionPiecePath(path: string): boolean {
  return piecePage.test(path);
}

/** "motion/launch" for the piece's page in it. */
export function motionPieceFolder(path: string): string {
  return withoutSlash(path).replace(/\/index\.html$/, "");
}

/** The page that a video was rendered from; empty for any other file. */
export function piecePageOfRender(path: string): string {
  const folder = renderedVideo.exec(path)?.[1];
  return folder ? `${folder}/index.html` : "";
}

/** The version that a rendered video shows, when its name tells. */
export function renderVersionOf(path: string): number | undefined {
  return Number(/-v(\d+)\.[^./]+$/.exec(path)?.[1] ?? 0) || undefined;
}
