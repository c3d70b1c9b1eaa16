import { type Object3D } from "three";
import { bot, colors } from "./cast.ts";
import {
  at,
  board,
  box,
  cable,
  city,
  clapper,
  cosmetics,
  desk,
  easel,
  filmCamera,
  group,
  handbag,
  headphones,
  ink,
  megaphone,
  monitor,
  picture,
  podium,
  record,
  red,
  rod,
  server,
  sneaker,
  softbox,
  track,
  train,
  turntable,
} from "./props.ts";
import { saveCanvas } from "./save.ts";
import { shoot, type Shot } from "./set.ts";

type Draw = (context: CanvasRenderingContext2D, height: number) => void;

const fill =
  (color: string): Draw =>
  (context, height) => {
    context.fillStyle = color;
    context.fillRect(0, 0, 400, height);
  };

/** Coloured cards on a wall, as one plans with. */
const cards: Draw = (context, height) => {
  fill("#ffffff")(context, height);
  const tints = ["#f2b293", "#9ccde0", "#b9cbb1", "#d4c3e3", "#f6d77a", red];
  for (let index = 0; index < 12; index += 1) {
    context.fillStyle = tints[(index * 5) % 6]!;
    context.beginPath();
    context.roundRect(24 + (index % 4) * 92, 24 + Math.floor(index / 4) * 78, 76, 60, 8);
    context.fill();
  }
};

/** The tracks of an edit under its picture. */
const timeline: Draw = (context, height) => {
  fill("#17181c")(context, height);
  const sky = context.createLinearGradient(0, 0, 0, height * 0.6);
  sky.addColorStop(0, "#f7a27c");
  sky.addColorStop(1, "#7b4a86");
  context.fillStyle = sky;
  context.beginPath();
  context.roundRect(70, 16, 260, height * 0.55, 8);
  context.fill();
  context.fillStyle = "#ffe3b0";
  context.beginPath();
  context.arc(200, height * 0.36, 26, 0, Math.PI * 2);
  context.fill();
  const clips = ["#34c759", "#9747d6", "#f59e0b", "#7fbfe0", "#f82937"];
  for (let row = 0; row < 3; row += 1)
    for (let clip = 0, left = 16; left < 370; clip += 1) {
      const width = 42 + ((clip * 37 + row * 53) % 58);
      context.fillStyle = clips[(clip + row * 2) % 5]!;
      context.beginPath();
      context.roundRect(left, height * 0.68 + row * 20, Math.min(width, 384 - left), 15, 4);
      context.fill();
      left += width + 5;
    }
};

const code: Draw = (context, height) => {
  fill("#17181c")(context, height);
  const tints = ["#ff8a92", "#8fdca4", "#d2a8ff", "#84bcff", "#ffbd73"];
  for (let line = 0; line * 22 + 24 < height; line += 1) {
    let left = 24 + (line % 4 === 0 ? 0 : 24) + (line % 3 === 2 ? 24 : 0);
    for (let word = 0; word < 2 + (line % 3); word += 1) {
      const width = 34 + ((line * 31 + word * 47) % 62);
      context.fillStyle = tints[(line + word * 2) % 5]!;
      context.beginPath();
      context.roundRect(left, line * 22 + 20, width, 9, 4.5);
      context.fill();
      left += width + 10;
    }
  }
};

/** A sketched landscape. */
const landscape =
  (sky: string, sun: string, near: string, far: string): Draw =>
  (context, height) => {
    fill(sky)(context, height);
    context.fillStyle = sun;
    context.beginPath();
    context.arc(280, height * 0.36, 46, 0, Math.PI * 2);
    context.fill();
    for (const [tint, top, shift] of [
      [far, 0.55, 0],
      [near, 0.72, 130],
    ] as const) {
      context.fillStyle = tint;
      context.beginPath();
      context.moveTo(0, height);
      for (let x = 0; x <= 400; x += 8)
        context.lineTo(x, height * top + Math.sin((x + shift) / 58) * height * 0.09);
      context.lineTo(400, height);
      context.fill();
    }
  };

/** A bag on a poster, in the colours of one version. */
const bagPoster =
  (ground: string, bag: string, trim: string): Draw =>
  (context, height) => {
    fill(ground)(context, height);
    const middle = height * 0.56;
    context.lineWidth = 14;
    context.strokeStyle = trim;
    context.beginPath();
    context.arc(200, middle - 50, 62, Math.PI, 0);
    context.stroke();
    context.fillStyle = bag;
    context.beginPath();
    context.roundRect(80, middle - 60, 240, 170, 34);
    context.fill();
    context.fillStyle = trim;
    context.beginPath();
    context.roundRect(76, middle - 50, 248, 72, 18);
    context.fill();
    context.fillStyle = "#f3cf7a";
    context.fillRect(182, middle + 6, 36, 30);
  };

const poster = (draw: Draw, height = 1.9) => board(1.4, height, draw);

const teamShot = { width: 2048, height: 869, from: [0, 3.2, 19.6], to: [0, 1.62, 0], lens: 17.5 } as const;

const shots: Readonly<Record<string, () => Shot>> = {
  "creative-department-poster-v4.webp": () => ({
    width: 1200,
    height: 600,
    backdrop: ["#f3e7dc", "#e7d3c3"],
    from: [0, 2.4, 15],
    to: [0, 1.3, 0],
    lens: 17,
    things: [
      bot("lilac", { x: -3.35, z: -0.5, turn: 0.25, arms: [0.2, 1.6] }),
      bot("sage", { x: -2.05, z: 0.2, turn: 0.15, moment: 0.9 }),
      bot("graphite", { x: -0.68, z: -0.35, turn: 0.05, moment: 0.1 }),
      bot("zumo", { x: 0.68, z: 0.3, arms: [0.2, 2.7], moment: 0.95 }),
      bot("coral", { x: 2.05, z: -0.2, turn: -0.15, moment: 0.1 }),
      bot("sky", { x: 3.35, z: -0.5, turn: -0.25, arms: [1.6, 0.2] }),
    ],
  }),
  "zumo-marketing.webp": () =>
    portrait("coral", megaphone(), { x: 1.02, y: 1.1, z: 0.85, turn: -0.3, roll: 0.2, scale: 0.95 }),
  "zumo-marketing-avatar.webp": () =>
    portrait("coral", megaphone(), { x: 1.02, y: 1.3, z: 0.85, turn: -0.5, roll: 0.45, scale: 0.95 }, 0.12),
  "zumo-customer-ops.webp": () => portrait("sage", headphones(), { y: 1.74, z: 0, scale: 1 }),
  "zumo-customer-ops-avatar.webp": () => portrait("sage", headphones(), { y: 1.74, z: 0, scale: 1 }, 0.12),

  "zumo-creators-team-v1.webp": () => ({
    ...teamShot,
    backdrop: ["#e6dcf0", "#cfbce2"],
    things: [
      at(softbox(), { x: -5.6, z: -0.9 }),
      bot("lilac", { x: -4.5, z: 0.1, turn: 0.5, arms: [0.2, 1.5] }),
      at(filmCamera(), { x: -2.45, z: 0.5, turn: -0.35 }),
      bot("graphite", { x: -3.05, z: -0.75, turn: 0.6, arms: [1.2, 1.2] }),
      bot("zumo", { x: 0.05, z: -0.2, arms: [0.2, 2.6] }),
      at(clapper(), { x: -0.95, z: 0.9, turn: 0.25, scale: 1.1 }),
      at(megaphone(), { x: 0.9, y: 1.15, z: 0.55, roll: 0.25, turn: -0.3, scale: 0.55 }),
      bot("sage", { x: 2.6, z: -0.3, turn: -0.3, arms: [1.9, 0.3] }),
      at(rod(0.03, 2.9, ink), { x: 1.3, y: 1.95, z: 0.3, roll: 0.5 }),
      at(rod(0.1, 0.55, "#55585f", 0.1, 0.9), { x: 0.5, y: 3.28, z: 0.3, roll: 1.15 }),
      at(desk(2.3), { x: 4.75, z: 0.75 }),
      at(monitor(timeline), { x: 5.2, y: 1.05, z: 0.6, turn: -0.35 }),
      bot("sky", { x: 4, z: -0.25, turn: 0.5, arms: [1.3, 1.3] }),
    ],
  }),
  "zumo-marketers-team-v2.webp": () => ({
    ...teamShot,
    backdrop: ["#fbe2d3", "#f4c0a4"],
    things: [
      at(easel(board(2.3, 1.75, cards), 1.1), { x: -4.75, z: -0.9, turn: 0.2 }),
      bot("sky", { x: -5.75, z: 0.35, turn: 0.5, arms: [0.2, 1.9] }),
      bot("lilac", { x: -3.1, z: 0.2, turn: -0.5, arms: [1.9, 0.2] }),
      at(podium(1.15, 0.85, "#fff5ec"), { x: 0.15, z: 0.1 }),
      at(handbag(), { x: 0.15, y: 0.85, z: 0.1, turn: -0.25, scale: 1.05 }),
      at(filmCamera(), { x: -1.75, z: 1, turn: 0.35, scale: 0.85 }),
      bot("graphite", { x: -1.75, z: -0.9, turn: 0.4, arms: [1.2, 1.2] }),
      at(softbox(), { x: 1.75, z: -1.2, turn: -1.1 }),
      at(poster(bagPoster("#9ccde0", "#fbfaf7", "#3c6c86")), { x: 3.05, z: -0.5, turn: -0.15 }),
      at(poster(bagPoster("#f82937", "#f2b293", "#7a1119")), { x: 4.6, z: -0.5, turn: -0.2 }),
      at(poster(bagPoster("#b9cbb1", "#c8865a", "#8c5230")), { x: 6.1, z: -0.3, turn: -0.3 }),
      bot("zumo", { x: 3.85, z: 1, scale: 0.7, turn: -0.2, arms: [0.2, 2.4] }),
      bot("coral", { x: 5.45, z: 0.9, scale: 0.7, turn: -0.4, arms: [1.7, 0.2] }),
    ],
  }),
  "zumo-agencies-team-v2.webp": () => ({
    ...teamShot,
    backdrop: ["#f4f0e4", "#e0d9c4"],
    things: [
      at(easel(board(2.2, 1.7, cards, "#e3c9a6"), 1.1), { x: -5.2, z: -0.8, turn: 0.25 }),
      bot("coral", { x: -3.75, z: 0.1, turn: -0.5, arms: [2, 0.2] }),
      at(desk(2.5), { x: -1.75, z: 0.85 }),
      ...[0, 1, 2].map((index) =>
        at(picture(0.62, 0.46, landscape("#ffffff", "#f2b293", "#9ccde0", "#d4c3e3")), {
          x: -2.5 + index * 0.72,
          y: 1.075,
          z: 0.95,
          tilt: -Math.PI / 2,
          roll: 0.1 * (index - 1),
        }),
      ),
      bot("lilac", { x: -1.85, z: -0.35, arms: [1.3, 1.3], moment: 0.06 }),
      at(podium(0.95, 0.8, "#ffffff"), { x: 0.95, z: 0.2 }),
      at(cosmetics(), { x: 0.95, y: 0.8, z: 0.2, scale: 0.95 }),
      at(softbox(), { x: 2.2, z: -1.1, turn: -1 }),
      bot("graphite", { x: 2.5, z: 0.3, turn: -0.6, arms: [1.4, 1.4] }),
      at(poster(landscape("#f7c6a8", "#fff3d6", "#b4574a", "#de8f72")), { x: 4.1, z: -0.6, turn: -0.1 }),
      at(poster(bagPoster("#d4c3e3", "#f82937", "#7a1119")), { x: 5.65, z: -0.5, turn: -0.25 }),
      bot("zumo", { x: 4.85, z: 0.85, scale: 0.72, turn: -0.2, arms: [0.2, 2.5] }),
      bot("sage", { x: 6, z: 0.9, scale: 0.72, turn: -0.5, arms: [1.8, 0.2] }),
    ],
  }),
  "zumo-studios-team-v2.webp": () => ({
    ...teamShot,
    backdrop: ["#d7ecf4", "#a8d2e3"],
    things: [
      at(city(false), { x: 0, z: 0.4, scale: 0.92 }),
      at(track(), { x: 0.1, y: 1.75, z: 1.25, scale: 0.95 }),
      at(train(), { x: 0.6, y: 1.84, z: 1.25, scale: 0.95 }),
      bot("sage", { x: -4.15, z: 0.5, turn: 0.6, arms: [0.3, 1.7] }),
      bot("coral", { x: 4.1, z: 0.4, turn: -0.6, arms: [1.7, 0.3] }),
      at(easel(board(1.7, 1.5, landscape("#eaf4f7", "#f2b293", "#5c8ba0", "#9ccde0")), 1.1), {
        x: -5.95,
        z: -0.9,
        turn: 0.3,
      }),
      bot("lilac", { x: -5.2, z: 1.1, scale: 0.7, turn: 0.2, arms: [0.2, 1.2] }),
      at(filmCamera(), { x: 5.15, z: 1.2, turn: Math.PI - 0.3 }),
      bot("graphite", { x: 6.05, z: 0.3, turn: -0.7, arms: [1.2, 1.2] }),
      bot("zumo", { x: -1.6, z: -2.6, scale: 1.3, arms: [2.4, 0.3] }),
      bot("sky", { x: 1.8, z: -2.6, scale: 1.3, arms: [0.3, 1.4] }),
    ],
  }),
  "zumo-brands-team-v2.webp": () => ({
    ...teamShot,
    backdrop: ["#e2ebdd", "#b9cbb1"],
    things: [
      at(box(12.4, 0.16, 1.1, "#34363c", 0.08, 0.5), { y: 0.6, z: 0.6 }),
      ...Array.from({ length: 9 }, (_, index) =>
        at(rod(0.1, 1.05, "#c9ccd4", 0.1, 0.25), {
          x: -5.8 + index * 1.45,
          y: 0.43,
          z: 0.6,
          tilt: Math.PI / 2,
        }),
      ),
      ...[-5.4, -1.8, 1.8, 5.4].map((x) => at(rod(0.07, 0.5, "#8d8f96"), { x, y: 0.25, z: 0.6 })),
      at(handbag(), { x: -4.9, y: 0.68, z: 0.6, scale: 0.68, turn: -0.2 }),
      at(sneaker(), { x: -2.95, y: 0.68, z: 0.6, scale: 0.62, turn: -0.3 }),
      at(cosmetics(), { x: -1.15, y: 0.68, z: 0.6, scale: 0.68 }),
      at(
        group(
          at(box(1.7, 1.9, 1.5, red, 0.16, 0.3), { y: 0.95 }),
          at(box(1.1, 0.9, 0.1, ink, 0.08, 0.3), { y: 0.75, z: 0.74 }),
        ),
        {
          x: 0.8,
          y: 0.68,
          z: 0.45,
        },
      ),
      ...[
        bagPoster("#f4c0a4", "#fbfaf7", "#8c5230"),
        landscape("#d4c3e3", "#fff3d6", "#7d5fa8", "#b9a0e0"),
        bagPoster("#9ccde0", "#f82937", "#7a1119"),
      ].map((draw, index) =>
        at(board(0.95, 1.2, draw), { x: 2.55 + index * 1.35, y: 0.68, z: 0.6, tilt: -0.08 }),
      ),
      bot("coral", { x: -5.85, z: -0.9, scale: 1.1, turn: 0.3, arms: [0.3, 1.5] }),
      bot("sky", { x: -3.85, z: -0.9, scale: 1.1, turn: 0.1, arms: [1.5, 0.3] }),
      bot("lilac", { x: -1.9, z: -0.9, scale: 1.1, turn: 0.2, arms: [0.3, 1.5] }),
      bot("zumo", { x: 2.6, z: -0.9, scale: 1.1, turn: -0.2, arms: [0.3, 2.5] }),
      bot("graphite", { x: 4.4, z: -0.9, scale: 1.1, turn: -0.2, arms: [1.4, 0.3] }),
      bot("sage", { x: 6.1, z: -0.7, scale: 1.1, turn: -0.5, arms: [1.7, 0.3] }),
    ],
  }),
  "zumo-developers-team-v1.webp": () => ({
    ...teamShot,
    backdrop: ["#30323b", "#1d1f26"],
    things: [
      at(desk(2.6, "#4a4c55"), { x: -4.9, z: 0.8 }),
      at(monitor(code, 1.9), { x: -4.5, y: 1.05, z: 0.7, turn: 0.25 }),
      bot("sky", { x: -6, z: -0.2, turn: 0.7, arms: [1.3, 1.3] }),
      bot("lilac", { x: -3, z: 0.1, turn: -0.5, arms: [1.8, 0.2] }),
      at(server(), { x: -1.35, z: -0.5, turn: 0.12, scale: 1.25 }),
      at(server("#4a4c55"), { x: 0, z: -0.6, scale: 1.4 }),
      at(server(), { x: 1.35, z: -0.5, turn: -0.12, scale: 1.25 }),
      cable(red, [-3.9, 1.1, 0.9], [-2.9, 0.1, 1.5], [-1.8, 0.15, 1.1], [-1.35, 0.7, 0.05]),
      cable("#7fbfe0", [1.35, 0.7, 0.05], [1.9, 0.1, 1.2], [3, 0.1, 1.5], [3.9, 1.1, 0.9]),
      bot("zumo", { x: 0.05, z: 1.05, scale: 0.72, arms: [0.3, 2.5] }),
      at(desk(2.9, "#4a4c55"), { x: 4.8, z: 0.8 }),
      at(monitor(timeline, 1.6), { x: 4.1, y: 1.05, z: 0.7, turn: -0.15 }),
      at(board(0.75, 0.95, landscape("#f7c6a8", "#fff3d6", "#b4574a", "#de8f72")), {
        x: 5.4,
        y: 1.05,
        z: 0.85,
        turn: -0.3,
      }),
      bot("graphite", { x: 2.75, z: 0, turn: 0.5, arms: [0.2, 1.7] }),
      bot("coral", { x: 6.1, z: -0.1, turn: -0.6, arms: [1.6, 0.2] }),
    ],
  }),

  "generated-bag-campaign.webp": () => ({
    ...still,
    backdrop: ["#f0c9ae", "#dd9f7b"],
    things: [
      at(podium(1.7, 0.5, "#f6dcc8"), { x: 0 }),
      at(podium(0.85, 1.5, "#e9b898"), { x: -1.9, z: -1.1 }),
      at(handbag("#f6ead8", "#c8865a"), { y: 0.5, turn: -0.35, scale: 1.35 }),
    ],
  }),
  "generated-sneaker-campaign.webp": () => ({
    ...still,
    backdrop: ["#b8d9e8", "#6fb0cf"],
    things: [
      at(box(2.6, 0.6, 1.9, "#e9f4f8", 0.08, 0.6), { y: 0.3, turn: -0.25 }),
      at(box(1.4, 1.7, 1, "#8fc3db", 0.08, 0.6), { x: 1.7, y: 0.85, z: -1.3 }),
      at(sneaker(), { y: 0.62, z: 0.1, turn: -0.4, roll: 0.08, scale: 1.3 }),
    ],
  }),
  "generated-cosmetics-assets.webp": () => ({
    ...still,
    backdrop: ["#ead9ea", "#cdb0cf"],
    things: [
      at(podium(1.75, 0.35, "#f6ecf5"), {}),
      at(podium(0.7, 1.1, "#dcc1dd"), { x: 1.75, z: -0.9 }),
      at(cosmetics(), { y: 0.35, scale: 1.45, turn: -0.1 }),
    ],
  }),
  "hero-dj.webp": () => ({
    ...still,
    sun: 0.75,
    backdrop: ["#4b2d63", "#c24a5f"],
    from: [0, 3.2, 10.5],
    to: [0, 1.75, 0],
    things: [
      at(desk(4.6, "#2a2c32"), { z: 1 }),
      at(turntable(), { x: -1.2, y: 1.05, z: 1, scale: 0.72 }),
      at(turntable(), { x: 1.2, y: 1.05, z: 1, scale: 0.72 }),
      bot("zumo", { x: 0, z: -0.15, scale: 1, arms: [0.9, 2.6] }),
      at(headphones(), { x: 0, y: 1.78, z: -0.15, scale: 0.98 }),
      ...[-2.6, 2.6].map((x) => at(box(1.1, 2.7, 0.9, "#1b1c21", 0.08), { x, y: 1.35, z: -0.7 })),
      ...[-2.6, 2.6].flatMap((x) =>
        [0.8, 1.9].map((y) =>
          at(rod(0.36, 0.08, "#55585f", 0.36, 0.4), { x, y, z: -0.23, tilt: Math.PI / 2 }),
        ),
      ),
    ],
  }),
  "idea-previz.webp": () => ({
    ...still,
    backdrop: ["#eceae5", "#d5d2ca"],
    from: [5.5, 5.2, 8.5],
    to: [0, 0.95, 0],
    lens: 30,
    things: [
      at(city(false), { z: 0 }),
      at(track(), { y: 1.9, z: 0.95 }),
      at(train(), { x: 0.9, y: 1.99, z: 0.95 }),
      at(filmCamera(), { x: 2.6, z: 2.2, turn: 2.6, scale: 0.5 }),
    ],
  }),
  "idea-film.webp": () => ({
    ...still,
    sun: 0.5,
    backdrop: ["#2c2a52", "#e08a62"],
    from: [-2.5, 2, 9.5],
    to: [0, 1.5, 0],
    lens: 28,
    things: [
      at(city(true), { z: -0.8, scale: 1.15 }),
      at(track(), { y: 2.3, z: 0.5, scale: 1.1 }),
      at(train(), { x: -0.4, y: 2.4, z: 0.5, scale: 1.1 }),
      ...[-1.9, 0.1, 2.1].map((x, index) => at(stall([red, "#f2b293", "#9ccde0"][index]!), { x, z: 1.6 })),
      bot("coral", { x: -0.9, z: 2.6, scale: 0.34, turn: 0.5 }),
      bot("sky", { x: 1.1, z: 2.7, scale: 0.34, turn: -0.5, arms: [0.2, 2.2] }),
    ],
  }),
  "hero-records.webp": () => ({
    ...still,
    backdrop: ["#f6d9a8", "#e8a96a"],
    things: [
      at(record(red), { x: -0.9, y: 1.3, z: 0, tilt: Math.PI / 2 - 0.1, turn: 0, scale: 1.75 }),
      at(record("#7fbfe0"), { x: 0.75, y: 1.05, z: 0.7, tilt: Math.PI / 2 - 0.15, scale: 1.4 }),
      at(record("#b9a0e0"), { x: 1.7, y: 0.03, z: 1.9, scale: 1 }),
      at(board(1.9, 1.9, landscape("#d4c3e3", "#fff3d6", "#7d5fa8", "#b9a0e0")), {
        x: 1.6,
        z: -0.7,
        turn: -0.2,
      }),
    ],
  }),
};

const still = { width: 1280, height: 960, from: [0, 2.6, 10], to: [0, 1.15, 0], lens: 25 } as const;

function stall(color: string): Object3D {
  return group(
    at(box(1.3, 0.5, 0.5, "#a8783f", 0.04), { y: 0.25 }),
    ...[-0.6, 0.6].map((x) => at(rod(0.025, 1.2, "#e8e4da"), { x, y: 0.6, z: 0.2 })),
    at(box(1.5, 0.07, 0.85, color, 0.03), { y: 1.22, z: 0.1, tilt: 0.25 }),
    ...[-0.4, -0.1, 0.2, 0.5].map((x, index) =>
      at(rod(0.1, 0.16, ["#f6d77a", "#8fdca4", "#f08a78", "#ffffff"][index]!), { x, y: 0.58 }),
    ),
  );
}

/** One bot with what it works with, cut out. */
function portrait(
  name: keyof typeof colors,
  prop: Object3D,
  place: Parameters<typeof at>[1],
  lean = 0,
): Shot {
  return {
    width: 480,
    height: 480,
    from: [0, 1.5, 7.8],
    to: [0, 1.15, 0],
    lens: 28,
    things: [
      at(group(bot(name, { x: 0, scale: 1, arms: [0.1, 1.5] }), at(prop, place)), { roll: lean, turn: lean }),
    ],
  };
}

window.renderPictures = async (names) => {
  for (const [name, shot] of Object.entries(shots))
    if (!names.length || names.some((start) => name.startsWith(start))) await saveCanvas(name, shoot(shot()));
};
