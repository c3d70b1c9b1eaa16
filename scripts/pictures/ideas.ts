/*
 * Makes a short looping film for each idea, and a still for those not in `drawnForSite`. Each
 * entry of `ideas` maps a share of the film, from 0 up to but not including 1, to a whole new
 * scene, so no state passes from frame to frame. `renderPictures` has `shoot` draw that scene and
 * copies the result onto one canvas, which the film and then the still are read from. The canvas
 * is not cleared between frames, so a scene must cover it, with a backdrop or with the card from
 * `flat`.
 */
import { type Object3D } from "three";
import { Crate } from "./bot.ts";
import { bot, type colors } from "./cast.ts";
import {
  at,
  board,
  box,
  city,
  clapper,
  filmCamera,
  group,
  picture,
  podium,
  red,
  track,
  train,
} from "./props.ts";
import { saveCanvas, saveFilm } from "./save.ts";
import { shoot, type Shot } from "./set.ts";

const size = 360;
/**
 * Gives 2.5 * 12 = 30 frames, with shares from 0 to 29/30. As 1 is not drawn, a motion that would
 * end where it began does not show the same frame twice.
 */
const length = { seconds: 2.5, frameRate: 12 } as const;
const turn = Math.PI * 2;
const sage = "#9dbb8f";

type Scene = Omit<Shot, "width" | "height">;

const front = { from: [0, 1.9, 8.5], to: [0, 1.05, 0], lens: 26 } as const;
const onWhite = ["#ffffff", "#e9e8e4"] as const;
const crew = ["coral", "sky", "lilac", "sage", "graphite", "zumo"] as const satisfies (keyof typeof colors)[];

/** What each idea's request makes. A film loops, so it ends as it begins. */
const ideas: Readonly<Record<string, (share: number) => Scene>> = {
  // The camera sways along a sine and is back at the start when the share comes round. The six
  // bots stand from x = -1.6 to 1.6, each a sixth of a loop ahead of the one before; the remainder
  // keeps the moment below 1.
  image: (share) => ({
    ...front,
    from: [2.4 * Math.sin(share * turn), 2, 9],
    backdrop: ["#101114", "#050506"],
    things: crew.map((name, index) =>
      bot(name, { x: (index - 2.5) * 0.64, scale: 0.33, moment: (share + index / 6) % 1 }),
    ),
  }),
  video: (share) => {
    const crate = new Crate();
    crate.open(share);
    // Stays 0 until a share of 0.15, then rises fast and slows down, reaching 1 at about 0.82. At
    // 0.5 it is 1 - 0.475 ** 3, about 0.89. The clamp matters: without it the cube would go below
    // 0 at the start and past 1 at the end.
    const risen = 1 - (1 - Math.min(1, Math.max(0, share - 0.15) * 1.5)) ** 3;
    const hero = bot("zumo", { scale: 0.55 + 0.2 * risen, arms: [0.1, 2.6 * risen] });
    return {
      ...front,
      backdrop: onWhite,
      things: [at(group(crate.figure), { y: 1.3, scale: 0.75 }), at(group(hero), { y: 0.2 * risen })],
    };
  },
  // Sine and cosine of the same angle keep the camera 8 units from the middle while it goes once
  // around the city; 0.7 only sets where it starts.
  previz: (share) => ({
    from: [8 * Math.sin(share * turn + 0.7), 4.6, 8 * Math.cos(share * turn + 0.7)],
    to: [0, 0.95, 0],
    lens: 30,
    backdrop: ["#eceae5", "#d5d2ca"],
    things: [
      city(false),
      at(track(), { y: 1.9, z: 0.95 }),
      at(train(), { x: 0.9, y: 1.99, z: 0.95 }),
      at(filmCamera(), { x: 2.6, z: 2.2, turn: 2.6, scale: 0.5 }),
    ],
  }),
  motion: (share) => flat((context) => drawTitles(context, share)),
  cutout: (share) => {
    // The change comes before the middle, so the still, drawn at 0.5, shows the cut state. `edit`
    // switches its bot at 0.4 with the same effect.
    const isCut = share > 0.45;
    return {
      ...front,
      backdrop: onWhite,
      things: [
        at(picture(9, 9, isCut ? checks : dusk), { y: 1.3, z: -2 }),
        bot("coral", { scale: 0.95, moment: share }),
      ],
    };
  },
  // The bots stand an eighth of a turn apart and all make one full turn. The offset is 0 at a
  // share of 0.5, so the still has them at 0, 45 and 90 degrees.
  character: (share) => ({
    ...front,
    backdrop: onWhite,
    things: [0, 1, 2].map((index) =>
      bot("sage", { x: (index - 1) * 1.25, scale: 0.5, turn: (index * turn) / 8 + (share - 0.5) * turn }),
    ),
  }),
  edit: (share) => ({
    ...front,
    backdrop: ["#f6e7d6", "#e9cfb4"],
    things: [bot(share > 0.4 ? "graphite" : "zumo", { scale: 0.95, moment: share, arms: [0.1, 1.4] })],
  }),
  film: (share) => ({
    from: [-2.5, 2, 9.5],
    to: [0, 1.5, 0],
    lens: 28,
    sun: 0.5,
    backdrop: ["#2c2a52", "#e08a62"],
    things: [
      at(city(true), { z: -0.8, scale: 1.15 }),
      at(track(), { y: 2.3, z: 0.5, scale: 1.1 }),
      at(train(), { x: 7 - 14 * share, y: 2.4, z: 0.5, scale: 1.1 }),
    ],
  }),
  render: (share) => {
    const crate = new Crate();
    crate.stir(0);
    return {
      ...front,
      backdrop: onWhite,
      things: [
        at(podium(1.9, 0.16, "#ffffff"), {}),
        at(group(crate.figure), { y: 1.65, turn: share * turn, scale: 0.9 }),
      ],
    };
  },
  tool: (share) => {
    // Needs a share below 1 to stay within 0 to 2. At 0.5 it is floor(1.5) = 1, so the still
    // brings the middle board forward.
    const chosen = Math.floor(share * 3);
    return {
      ...front,
      backdrop: ["#eef1f6", "#d9dfea"],
      things: [red, "#4b6bfb", sage].map((color, index) =>
        at(board(1.05, 1.5, poster(color)), {
          x: (index - 1) * 1.25,
          y: index === chosen ? 0.35 : 0.1,
          z: index === chosen ? 0.7 : 0,
        }),
      ),
    };
  },
  brand: (share) => ({
    ...front,
    backdrop: ["#fbf3ec", "#f0dccb"],
    things: [
      ...[red, "#1d1e22", "#f6d77a", sage].map((color, index) =>
        at(box(0.76, 1, 0.08, color, 0.06), {
          x: (index - 1.5) * 0.9,
          y: 0.95 + 0.16 * Math.sin(share * turn + index),
          turn: 0.12,
        }),
      ),
      at(clapper(), { x: 1.2, z: 1.3, scale: 0.4, turn: -0.4 }),
    ],
  }),
};

/** The two that the public site shows, too, are among its pictures. */
const drawnForSite = new Set(["previz", "film"]);

window.renderPictures = async (names) => {
  const canvas = document.createElement("canvas");
  canvas.width = size;
  canvas.height = size;
  const context = canvas.getContext("2d")!;
  for (const [id, scene] of Object.entries(ideas)) {
    if (names.length && !names.includes(id)) continue;
    // The spread comes first, so the size set here holds for each scene.
    const draw = (share: number) =>
      context.drawImage(shoot({ ...scene(share), width: size, height: size }), 0, 0);
    await saveFilm(`idea-${id}.mp4`, canvas, length, draw);
    // After the film the canvas still holds its last frame, so the middle one is drawn before the
    // still is saved.
    draw(0.5);
    if (!drawnForSite.has(id)) await saveCanvas(`idea-${id}.webp`, canvas);
  }
};

/** A picture that fills the frame. */
function flat(draw: (context: CanvasRenderingContext2D, height: number) => void): Scene {
  // At a distance of 8.66 a lens of 26 degrees sees 2 * 8.66 * tan(13°), about 4 units, so this
  // card just fills a square frame. Change the size, distance or lens together, or edges show or
  // type is cut off.
  const card: Object3D = picture(4, 4, draw);
  return { from: [0, 0, 8.66], to: [0, 0, 0], lens: 26, things: [card] };
}

/** Bold type in quick scenes, and an end card. */
function drawTitles(context: CanvasRenderingContext2D, share: number): void {
  const scenes = [
    { word: "Ideas.", back: red, ink: "#ffffff" },
    { word: "Fast.", back: "#1d1e22", ink: "#ffffff" },
    { word: "Yours.", back: "#f6d77a", ink: "#1d1e22" },
    { word: "Zumo", back: "#ffffff", ink: red },
  ] as const;
  // The whole part picks the scene and the rest is the progress within it. A share of 0.6 gives
  // 2.4: "Yours.", with its type lifted by 24 * 0.4 = 9.6 units. A share of 1 would point past the
  // list.
  const at4 = share * scenes.length;
  const { word, back, ink } = scenes[Math.floor(at4)]!;
  context.fillStyle = back;
  context.fillRect(0, 0, 400, 400);
  context.fillStyle = ink;
  context.font = "800 112px Onest, sans-serif";
  context.textAlign = "center";
  context.fillText(word, 200, 240 - 24 * (at4 % 1));
}

function dusk(context: CanvasRenderingContext2D, height: number): void {
  const sky = context.createLinearGradient(0, 0, 0, height);
  sky.addColorStop(0, "#7b4a86");
  sky.addColorStop(1, "#f7a27c");
  context.fillStyle = sky;
  context.fillRect(0, 0, 400, height);
}

/** How editors show that there is nothing. */
function checks(context: CanvasRenderingContext2D, height: number): void {
  // Counts rows by where they start, so a last row that only partly fits is drawn too; 20 columns
  // of 20 fill the 400 units of width.
  for (let row = 0; row * 20 < height; row += 1)
    for (let column = 0; column < 20; column += 1) {
      context.fillStyle = (row + column) % 2 ? "#ffffff" : "#dcdcdc";
      context.fillRect(column * 20, row * 20, 20, 20);
    }
}

/**
 * Takes the colour first and returns the drawing function that `board` expects. Heights are parts
 * of the picture's own height, while widths rely on the fixed 400 units.
 */
const poster =
  (color: string) =>
  (context: CanvasRenderingContext2D, height: number): void => {
    context.fillStyle = color;
    context.fillRect(0, 0, 400, height);
    context.fillStyle = "#ffffff";
    context.beginPath();
    context.arc(200, height * 0.38, 90, 0, turn);
    context.fill();
    context.fillRect(70, height * 0.72, 260, 26);
    context.fillRect(70, height * 0.8, 170, 26);
  };
