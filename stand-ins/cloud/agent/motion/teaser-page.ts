/*
 * Writes a piece as an HTML page and reads it back from there. The page carries the whole teaser
 * as JSON beside the markup made from it, and `teaserOf` looks at that JSON alone, so a change
 * made only to the markup is not read back. The sound cues are worked out from the scenes each
 * time the page is written.
 */
import { height, lengthOf, type Scene, type Teaser, width } from "./teaser.ts";

/**
 * Stopping at the first "<" is enough because `json` leaves none in the plan. The tag must match
 * the one that `teaserPage` writes to the letter.
 */
const planMark = /<script type="application\/json" data-plan>([^<]*)<\/script>/;

/** The piece as a page: scenes that the player steps through, moved by ordinary animations. */
export function teaserPage(teaser: Teaser): string {
  return `<!doctype html>
<html>
<head>
<meta name="zumo-kit" content="motion">
<title>${escaped(teaser.title)}</title>
<style>
  body { font-family: Inter, sans-serif; }
  svg { position: absolute; inset: 0; width: 100%; height: 100%; }
  path { transform-box: fill-box; transform-origin: center; }
  .drift { animation: drift linear both; }
  h1, p { position: absolute; left: 96px; margin: 0; }
  h1 { top: 250px; font-size: 88px; font-weight: 650; letter-spacing: -0.03em; line-height: 1; white-space: nowrap; }
  p { top: 362px; font-size: 34px; line-height: 1.2; opacity: 0.8; }
  h1, p { animation: rise 0.8s cubic-bezier(0.33, 1, 0.68, 1) 0.2s both; }
  p { animation-delay: 0.6s; }
  @keyframes drift { from { transform: translateX(40px); } to { transform: translateX(-40px); } }
  @keyframes rise { from { translate: 0 60px; opacity: 0; } }
</style>
</head>
<body data-width="${width}" data-height="${height}">
${teaser.scenes.map(sceneMarkup).join("\n")}
<script type="application/json" data-sound>${json(soundOf(teaser))}</script>
<script type="application/json" data-plan>${json(teaser)}</script>
</body>
</html>
`;
}

/** Reads a piece back from its page. */
export function teaserOf(page: string): Teaser | undefined {
  // A page without a plan gives undefined, but a plan that is not valid JSON throws.
  const plan = planMark.exec(page)?.[1];
  return plan ? (JSON.parse(plan) as Teaser) : undefined;
}

/**
 * Notes refer to the ids made here, and `revise` looks for the `-detail` ending and the shape's
 * index in them.
 */
function sceneMarkup({ seg, title, seconds, sky, ink, shapes, line, detail, size }: Scene): string {
  const drawn = shapes.map(
    ({ name, path, fill, size: scale = 1 }, index) =>
      `<path id="${seg}-${index}" data-name="${escaped(name)}" d="${path}" fill="${fill}" style="scale: ${scale}"/>`,
  );
  return `<section data-seg="${seg}" data-title="${escaped(title)}" data-duration="${seconds}" style="background: linear-gradient(${sky.join(", ")}); color: ${ink}">
  <svg viewBox="0 0 ${width} ${height}"><g class="drift" style="animation-duration: ${seconds}s">${drawn.join("")}</g></svg>
  <h1 id="${seg}-line" style="font-size: ${Math.round(88 * size)}px">${escaped(line)}</h1>
  <p id="${seg}-detail">${escaped(detail)}</p>
</section>`;
}

/** A breath at every cut, a tap when the words land, and music under all of it. */
function soundOf(teaser: Teaser) {
  const duration = lengthOf(teaser);
  let start = 0;
  // `start` runs along with the scenes. In the first teaser the hits come at 0.4 and 3.6, and the
  // first cut at 3.2; the opening scene has no cut.
  const cues = teaser.scenes.flatMap(({ seg, title, line, seconds }) => {
    const at = start;
    start += seconds;
    return [
      ...(at > 0 ? [{ id: `${seg}-cut`, kind: "whoosh", at, dur: 0.7, name: `Cut · ${title}`, seg }] : []),
      { id: `${seg}-hit`, kind: "hit", at: at + 0.4, dur: 0.5, name: line, el: `${seg}-line`, seg },
    ];
  });
  return {
    duration,
    cues,
    bed: { style: "pad", bpm: 84, key: "D", gain: 0.7 },
    music: { src: "music/theme.wav", from: 0, to: duration, level: teaser.musicLevel },
  };
}

/**
 * Within JSON strings the escape parses back to "<", so a text with a closing script tag can't end
 * the element early.
 */
function json(value: object): string {
  return JSON.stringify(value).replaceAll("<", "\\u003c");
}

/**
 * The ampersand goes first, or those of the other replacements would be escaped again. Single
 * quotes stay, so attributes need double ones.
 */
function escaped(text: string): string {
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;").replaceAll('"', "&quot;");
}
