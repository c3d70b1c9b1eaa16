/** What the agent keeps of a motion piece, within the piece's own page, so that it can go on with any version of it. */
export interface Teaser {
  readonly title: string;
  readonly scenes: readonly Scene[];
  /** How loud the music plays, in dB. */
  readonly musicLevel: number;
}

export interface Scene {
  readonly seg: string;
  readonly title: string;
  readonly seconds: number;
  /** The background, from top to bottom, and the colour of the words. */
  readonly sky: readonly [string, string];
  readonly ink: string;
  readonly shapes: readonly Shape[];
  readonly line: string;
  readonly detail: string;
  /** How large the line is; 1 is usual. */
  readonly size: number;
}

export interface Shape {
  readonly name: string;
  readonly path: string;
  readonly fill: string;
  /** How large it is drawn, around its middle; 1 is usual. */
  readonly size?: number;
}

export const width = 1280;
export const height = 720;

const cup = "M0 0h150v70c0 50-30 80-75 80S0 120 0 70z";

export const firstTeaser: Teaser = {
  title: "Launch teaser",
  musicLevel: 0,
  scenes: [
    {
      seg: "morning",
      title: "Morning",
      seconds: 3.2,
      sky: ["#f7d9b0", "#e08a6d"],
      ink: "#3b2117",
      shapes: [
        { name: "Sun", path: circle(980, 250, 120), fill: "#fff3d6" },
        { name: "Table", path: "M-80 560h1440v160H-80z", fill: "#8c4a3a" },
        { name: "Cup", path: placed(cup, 900, 430), fill: "#f6efe4" },
      ],
      line: "Slow mornings",
      detail: "A cup that waits for you",
      size: 1,
    },
    {
      seg: "glazes",
      title: "Three glazes",
      seconds: 3.4,
      sky: ["#dfe8e4", "#93b1ad"],
      ink: "#223644",
      shapes: [
        { name: "Shelf", path: "M-80 590h1440v130H-80z", fill: "#3f5e5c" },
        { name: "Terracotta cup", path: placed(cup, 700, 450), fill: "#c96f4a" },
        { name: "Oatmeal cup", path: placed(cup, 880, 450), fill: "#efe3cd" },
        { name: "Ink blue cup", path: placed(cup, 1060, 450), fill: "#2f4858" },
      ],
      line: "Three glazes",
      detail: "Terracotta, oatmeal, ink",
      size: 1,
    },
    {
      seg: "name",
      title: "Name",
      seconds: 2.4,
      sky: ["#2b1d2a", "#7a3526"],
      ink: "#ffe2a0",
      shapes: [{ name: "Kiln", path: "M860 620V330a140 140 0 0 1 280 0v290z", fill: "#f08a3c" }],
      line: "Kiln & Co",
      detail: "Out of the kiln in April",
      size: 1.2,
    },
  ],
};

export function lengthOf({ scenes }: Teaser): number {
  return scenes.reduce((sum, { seconds }) => sum + seconds, 0);
}

function placed(path: string, x: number, y: number): string {
  return path.replace("M0 0", `M${x} ${y}`).replace("S0 120 0 70z", `S${x} ${y + 120} ${x} ${y + 70}z`);
}

function circle(x: number, y: number, radius: number): string {
  return `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${radius * 2} 0a${radius} ${radius} 0 1 0 ${-radius * 2} 0z`;
}
