/*
 * Asks the person one question at a time and answers what they picked. A function builds its
 * options, waits for ask and hands the answer to goOn, which repeats the picks and ends on an
 * offer. The offered text is worded to match a pattern in table.ts, so a plain yes starts the next
 * script. Options with a picture or a sound need their files presented first, because they refer
 * to them by path. askAfterRefusal shows a failed attempt before it leaves the real question to
 * askWithSketches.
 */
import { present } from "../making.ts";
import { drawScene, type Scene } from "../pictures.ts";
import { ask, type Option } from "../questions.ts";
import { melody } from "../sounds.ts";
import type { Offer } from "../thread.ts";
import type { Work } from "../work.ts";

export async function askPlainly(work: Work): Promise<void> {
  const answer = await ask(work, "Gladly. One thing first.", {
    question: "Who is it for?",
    context:
      "I choose words and pictures differently for people who **know** the studio and for people who see it for the first time.",
    options: [
      { label: "People who know us", detail: "Short and familiar" },
      { label: "People who don’t", detail: "A little more about who you are" },
      { label: "Both", detail: "One line that works for everyone" },
    ],
  });
  // A yes puts "Draft the first lines" in place of the message, and the "first lines" pattern in
  // table.ts then finds draftFirstLines. Rewording the offer without that pattern would break the
  // chain.
  await goOn(work, answer, "I’ll write with that in mind. Shall I draft the first lines?", {
    text: "Draft the first lines",
  });
}

export async function askForSeveral(work: Work): Promise<void> {
  // With several picks allowed, the answer can hold more than one label, separated by line breaks,
  // which goOn turns into a list with commas.
  const answer = await ask(work, "Let’s narrow it down.", {
    question: "Which moods fit the film?",
    options: [{ label: "Calm" }, { label: "Warm" }, { label: "Playful" }, { label: "Precise" }],
    multiple: true,
  });
  await goOn(work, answer, "That gives me the light, the pace and the music. Shall I write the script so?", {
    text: "Write the script",
  });
}

export async function askWithPrices(work: Work): Promise<void> {
  const answer = await ask(work, "There are three ways to get there.", {
    question: "How should I make the opening shot?",
    options: [
      { label: "Use a photo you have", detail: "Ready at once" },
      { label: "One new picture", detail: "A still in morning light", price: 0.04 },
      { label: "A moving shot", detail: "Six seconds, slow push in", price: 1.2 },
    ],
  });
  await goOn(work, answer, "Good choice for a first version. Shall I make the opening around it?", {
    text: "Make the opening",
  });
}

export async function askWithSketches(work: Work): Promise<void> {
  // The sketches differ only in where the cup's centre lies in a picture 160 wide: 80 is the
  // middle, 45 leaves the right side free, 115 the left.
  const answer = await ask(work, "It’s easier to show you.", {
    question: "Where should the cup stand?",
    options: [
      { label: "In the middle", detail: "Quiet and symmetrical", sketch: sketch(80) },
      { label: "Off to the left", detail: "Room for words on the right", sketch: sketch(45) },
      { label: "Off to the right", detail: "The light comes in from the left", sketch: sketch(115) },
    ],
  });
  await goOn(
    work,
    answer,
    "With every shot framed that way, the cuts feel calm. Shall I draw the storyboard?",
    {
      text: "Draw the storyboard",
    },
  );
}

export async function askWithPictures(work: Work): Promise<void> {
  const scenes: readonly Scene[] = ["Morning light", "Three glazes"];
  const options: Option[] = [];
  for (const scene of scenes) {
    const path = `Kiln & Co/Options/${scene}.png`;
    // The picture is presented before its option is added, so the path already names a file when
    // the question appears. The scene's name serves as file name, title and label alike.
    await work.once(async () => {
      const { png, width, height } = await drawScene(scene);
      present(work, png, { path, title: scene, width, height });
      return true;
    });
    options.push({ label: scene, image: path });
  }
  const answer = await ask(work, "I drew two directions.", {
    question: "Which one feels more like you?",
    options,
  });
  await goOn(work, answer, "Its colours can go into everything else. Shall I draw the posters?", {
    text: "Make three posters",
  });
}

export async function askWithSounds(work: Work): Promise<void> {
  const tunes = { "Rising melody": [0, 4, 7, 12, 16], "Falling melody": [16, 12, 7, 4, 0] };
  const options: Option[] = [];
  // Object.entries keeps the order in which the tunes are written, so the rising one is offered
  // first.
  for (const [title, notes] of Object.entries(tunes)) {
    const path = `Kiln & Co/Options/${title}.wav`;
    await work.once(() => {
      present(work, melody(notes), { path, title });
      return true;
    });
    options.push({ label: title, audio: path });
  }
  const answer = await ask(work, "I played with two endings. Have a listen.", {
    question: "Which melody should the film end on?",
    options,
  });
  await goOn(work, answer, "It belongs under the last shot. Shall I make the opening with it?", {
    text: "Make the opening",
  });
}

/** Writes a question that the service refuses, then writes it again. */
export async function askAfterRefusal(work: Work): Promise<void> {
  // The refusal is written out here, with its error and the failed mark, and goes through work.act
  // instead of ask, so nobody is asked yet. The const on "question" keeps its literal type, which
  // would otherwise widen to string in an object stored before use.
  const refused = {
    name: "ask_question",
    shown: { case: "question" as const, value: true },
    arguments: {
      question: "Where should the cup stand?",
      options: ["On the left", "In the middle"].map((label) => ({ label, sketch: sketch(20) })),
    },
    result: { error: "invalid_sketch", message: "The cup stands outside the picture." },
    failed: true,
  };
  await work.act("One moment, I’ll draw it.", [refused]);
  await work.pause(2_000);
  await askWithSketches(work);
}

/** Nothing more is said when the person wrote a message instead of an answer. */
async function goOn(work: Work, answer: string | null, next: string, offered: Offer): Promise<void> {
  // Only null ends it here. An empty answer must get past this line, since it has a reply of its
  // own below.
  if (answer === null) return;
  // "Calm\nWarm" becomes "Calm, Warm". Empty lines are dropped, so an answer without picks gives
  // an empty string and the reply says that the agent will decide.
  const picks = answer.split("\n").filter(Boolean).join(", ");
  const words = picks ? `${picks}, then. ${next}` : `Fine, I’ll decide myself. ${next}`;
  await work.offer(words, offered);
}

/**
 * Draws a cup around x on a table line at height 74. The body is 28 wide at the rim and 22 at the
 * foot, so x = 45 puts the rim from 31 to 59, with the handle to its right.
 */
function sketch(x: number): string {
  return `<svg viewBox="0 0 160 100"><rect x="4" y="4" width="152" height="92" rx="6" fill="paper" stroke="faint"/><line x1="4" y1="74" x2="156" y2="74" stroke="muted"/><path d="M${x - 14} 44 L${x - 11} 74 L${x + 11} 74 L${x + 14} 44 Z" fill="tint" stroke="accent"/><path d="M${x + 13} 50 C${x + 26} 50 ${x + 26} 66 ${x + 12} 66" stroke="accent"/></svg>`;
}
