// The little figure that walks along the edge of a page while the agent makes it. One letter is one pixel.

const colours: Readonly<Record<string, string>> = {
  W: "#f4ece5",
  S: "#bcb6af",
  s: "#ddd6ce",
  R: "#cdc6be",
  K: "#191713",
  E: "#fffdfc",
  O: "#fc7e09",
  N: "#3a3128",
  L: "#2d2b25",
  l: "#e6e0d8",
};

const brow = ".SSSKKKKKKKKK.";
const eyes = ".SSSKKEKKKEKK.";
const headTop = ".SSWWWWWWWWWW.";
const neck = "....NNNNNN....";
const head = [headTop, brow, brow, eyes, eyes, eyes, brow, neck];
const headUp = [headTop, brow, eyes, eyes, eyes, brow, brow, neck];
const body = [
  "..ssWWWWWWWR..",
  "KKssWWWWWWWR..",
  "KKssWWWWWWWRK.",
  "WKssWWWWWOORKK",
  "KKssWWWWWOORKK",
  "..ssWWWWWWWR..",
];
const apart = ["....LLL.lll...", "....LLL.lll...", "...LLL...lll..", "...LLL...llR.."];
const together = ["....LLLlll....", "....LLLlll....", "....LLLlll...."];
const legs = [
  ["....LLL.lll...", "....LLL.lll...", "....LLL.lll...", "....LLL.llR..."],
  apart,
  [...together, "....LLL......."],
  apart,
  [...together, ".......llR...."],
];

const width = 14;
const height = 18;

interface WalkerPose {
  /** The legs: standing, or one of four steps. */
  readonly step: number;
  readonly looksUp: boolean;
  /** 1 to the right, -1 to the left. */
  readonly face: 1 | -1;
  readonly blinks: boolean;
}

/** Draws the figure with its middle at `x` and its feet on `y`. */
export function drawWalker(
  context: CanvasRenderingContext2D,
  x: number,
  y: number,
  { step, looksUp, face, blinks }: WalkerPose,
): void {
  const upper = [...(looksUp ? headUp : head), ...body];
  const lower = legs[step] ?? legs[0]!;
  // In mid-step the body rises, and the legs grow to reach it.
  const lift = step === 2 || step === 4 ? 1 : 0;
  const [left, top] = [Math.round(x - width / 2), Math.round(y) - height];
  const drawRow = (row: string, rowTop: number, tall = 1): void => {
    for (let column = 0; column < width; column++) {
      const letter = row[face === 1 ? column : width - 1 - column]!;
      const colour = colours[blinks && letter === "E" ? "K" : letter];
      if (!colour) continue;
      context.fillStyle = colour;
      context.fillRect(left + column, rowTop, 1, tall);
    }
  };
  upper.forEach((row, index) => drawRow(row, top + index - lift));
  lower.forEach((row, index) => {
    const grows = index === 0 ? lift : 0;
    drawRow(row, top + upper.length + index - grows, 1 + grows);
  });
}
