export interface SampleDescription {
  readonly summary: string;
  readonly moments: readonly {
    readonly startMs: number;
    readonly endMs: number;
    readonly description: string;
    readonly transcript?: string;
  }[];
}

/** What the sample pictures, film and music show, by file. */
export const sampleDescriptions: Readonly<Record<string, SampleDescription>> = {
  "first-look.mp4": {
    summary: "The camera drifts past two stoneware cups and a terracotta vase in morning light.",
    moments: [
      { startMs: 0, endMs: 2_000, description: "Close on the sage cup, leaf shadows on the table" },
      { startMs: 2_000, endMs: 4_200, description: "The cream cup comes into view beside it" },
      { startMs: 4_200, endMs: 6_000, description: "The whole table with vase and plate" },
    ],
  },
  "morning-theme.ogg": {
    summary: "A quiet, slow theme on a bell-like keyboard.",
    moments: [
      { startMs: 0, endMs: 8_000, description: "Two soft chords, each broken into single notes" },
      { startMs: 8_000, endMs: 16_000, description: "The chords fall and come to rest" },
    ],
  },
  "morning-table.webp": { summary: "Two cups, a plate and a terracotta vase in morning sun.", moments: [] },
  "two-cups.webp": { summary: "A cream cup and a sage cup side by side.", moments: [] },
  "cup-close.webp": { summary: "The speckled glaze of a cream cup, very close.", moments: [] },
  "sage-cup.webp": { summary: "A sage green cup in leaf shadows.", moments: [] },
  "wide-table.webp": { summary: "The whole table from further away.", moments: [] },
  "blue-stack.webp": { summary: "Four blue bowls stacked beside a white cup.", moments: [] },
  "bowls-from-above.webp": { summary: "Five bowls in five glazes, seen from above.", moments: [] },
  "dusk-still.webp": { summary: "A vase, a cup and a bowl in red evening light.", moments: [] },
  "terracotta-vase.webp": { summary: "A tall terracotta vase before a warm wall.", moments: [] },
};
