/*
 * Films each look of the bot on a backdrop and cut out, saves its stills and avatar, then films
 * the crate being stirred and opened. Poses are set on the figures and drawn to a shared `Stage`,
 * whose canvas the savers read. Because that canvas keeps only the latest drawing, each still
 * needs its own draw just before it is saved, and the steps must be awaited in turn.
 */
import { Bot, Crate, Stage } from "./bot.ts";
import { saveCanvas, saveFilm } from "./save.ts";

const size = 480;
const frameRate = 24;
const backdrop = "#ecebe8";
const looks = [
  { id: "zumo", color: "#f1eee8", clip: "robot", still: "zumo" },
  { id: "graphite", color: "#3f4044", clip: "look-2", still: "look-2" },
  { id: "sage", color: "#9dbb8f", clip: "look-3", still: "look-3" },
  { id: "coral", color: "#f08a78", clip: "look-4", still: "look-4" },
  { id: "sky", color: "#7fbfe0", clip: "look-5", still: "look-5" },
  { id: "lilac", color: "#b9a0e0", clip: "look-6", still: "look-6" },
];

window.renderPictures = async () => {
  const stage = new Stage(size);
  const face = new Stage(160);
  for (const { id, color, clip, still } of looks) {
    const bot = new Bot(color);
    // Without a colour the stage gets no backdrop, which is what the cutout files are drawn with.
    const draw = (share: number, on?: string) => {
      bot.pose(share);
      stage.draw([bot.figure], on ? { backdrop: on } : {});
    };
    await film(`${clip}.mp4`, stage, 4, (share) => draw(share, backdrop));
    await film(`${id}-cutout.webm`, stage, 4, (share) => draw(share));
    draw(0, backdrop);
    await picture(`${still}.webp`, stage);
    draw(0);
    await picture(`${id}-cutout.webp`, stage);
    face.draw([bot.figure], { closeUp: true });
    await picture(`${id}-avatar.webp`, face);
  }

  const crate = new Crate();
  const bot = new Bot(looks[0]!.color);
  const stir = (share: number) => {
    crate.stir(share);
    stage.draw([crate.figure], { backdrop });
  };
  const open = (share: number) => {
    crate.open(share);
    bot.pose(0);
    // Small enough to fit the closed crate, it rises once the lid is off.
    const risen = 1 - (1 - Math.min(1, Math.max(0, share - 0.15) * 1.5)) ** 3;
    // The bot grows and rises by the same share. At 0, scale is 0.68 and height -0.75; at a share
    // of 0.5, `risen` is about 0.89, which gives about 0.97 and -0.08. Both end at the plain size
    // and place, 1 and 0.
    bot.figure.scale.setScalar(0.68 + 0.32 * risen);
    bot.figure.position.y = -0.75 * (1 - risen);
    stage.draw([crate.figure, bot.figure], { backdrop });
  };
  await film("crate.mp4", stage, 3, stir);
  stir(0);
  await picture("crate.webp", stage);
  await film("unbox.mp4", stage, 2.5, open);
  open(0);
  await picture("unbox.webp", stage);
};

/** Cut out, a film keeps what can be seen through. */
function film(name: string, stage: Stage, seconds: number, draw: (share: number) => void): Promise<void> {
  return saveFilm(name, stage.canvas, { seconds, frameRate }, draw);
}

function picture(name: string, stage: Stage): Promise<void> {
  return saveCanvas(name, stage.canvas);
}
