/*
 * Builds one protobuf question for each form an ask can take, from plain text to priced options,
 * pictures, drawn sketches and a page of its own. They are created once, when the module loads, so
 * whoever imports them shares the same message objects. Options and their details, prices, images
 * and sketches are separate lists that line up by position, so an option added to one needs its
 * partner in the others.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampNow } from "@bufbuild/protobuf/wkt";
import { type Question, QuestionSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { stateSessionIds } from "./state-session-ids.ts";

/**
 * The first id belongs to the chat, so it is skipped and the second, the task's, is taken. An
 * unknown state gives an empty id instead of throwing. Passed to a thread of a scene, a question
 * gets that thread's id in place of this one.
 */
const [, sessionId = ""] = stateSessionIds["task-question"] ?? [];
/**
 * The real clock at load, not the simulated one; a scene's thread overwrites it with ninety
 * seconds before its own now.
 */
const createdAt = timestampNow();

/** A question of every kind. */
export const questions = {
  text: question("text", { text: "What should the film say about the makers?" }),
  options: question("options", {
    text: "Who is the film for?",
    context: "I choose words and pictures differently for people who **know** the studio.",
    options: ["People who know us", "People who don’t yet", "Both"],
  }),
  multiple: question("multiple", {
    text: "Which formats do you need?",
    options: ["Square, for posts", "Portrait, for stories", "Wide, for the site", "A still for the shop"],
    multiple: true,
  }),
  paid: question("paid", {
    text: "How should the film sound?",
    options: ["Warm piano", "Soft strings", "Both, mixed", "A singer", "The sounds of the room"],
    optionDetails: [
      "Slow, close to the microphone",
      "A quiet bed under the pictures",
      "Piano first, strings from the middle",
      "A voice without words, recorded for you",
      "Water, wood and steam, already recorded",
    ],
    optionPrices: [46_000n, 46_000n, 92_000n, 690_000n, 0n],
  }),
  images: question("images", {
    text: "Which picture opens the film?",
    options: ["The set table", "Two cups", "The glaze, close"],
    optionImages: ["renders/table.webp", "renders/cups.webp", "renders/glaze.webp"],
  }),
  sketches: question("sketches", {
    text: "Which direction should I take?",
    options: ["Filmstrip", "Spotlight", "Carousel", "Poster"],
    optionDetails: [
      "Four moments in a row",
      "One cup, one light",
      "The glazes turn past you",
      "A still with room for words",
    ],
    optionSketches: [
      sketch(
        '<rect x="12" y="26" width="136" height="48" rx="6" fill="fill"/><rect x="20" y="34" width="26" height="32" rx="2" fill="tint"/><rect x="52" y="34" width="26" height="32" rx="2" fill="tint"/><rect x="84" y="34" width="26" height="32" rx="2" fill="accent"/><rect x="116" y="34" width="26" height="32" rx="2" fill="tint"/><line x1="12" y1="84" x2="148" y2="84" stroke="muted"/>',
      ),
      sketch(
        '<path d="M80 8 L122 82 L38 82 Z" fill="tint"/><circle cx="80" cy="64" r="14" fill="accent"/><line x1="20" y1="82" x2="140" y2="82" stroke="ink"/>',
      ),
      sketch(
        '<circle cx="34" cy="52" r="12" fill="fill"/><circle cx="80" cy="50" r="20" fill="accent"/><circle cx="126" cy="52" r="12" fill="fill"/><path d="M28 80 C56 92 104 92 132 80" stroke="muted" fill="none"/>',
      ),
      sketch(
        '<rect x="50" y="8" width="60" height="84" rx="4" fill="fill"/><circle cx="80" cy="42" r="16" fill="tint"/><line x1="60" y1="72" x2="100" y2="72" stroke="ink"/><line x1="66" y1="80" x2="94" y2="80" stroke="muted"/>',
      ),
    ],
  }),
  page: question("page", {
    text: "Which colourway do you like?",
    ui: "apps/colourway/index.html",
    uiRevisionId: "chat-cards-colourway",
  }),
} as const;

/**
 * The key must be unique, since both ids come from it: "paid" becomes "q-paid" and "call-paid".
 * What is passed in more is spread last and would win over the shared fields.
 */
function question(key: string, more: Omit<MessageInitShape<typeof QuestionSchema>, "$typeName">): Question {
  return create(QuestionSchema, { id: `q-${key}`, callId: `call-${key}`, sessionId, createdAt, ...more });
}

/** In the box that sketches are drawn in. */
function sketch(shapes: string): string {
  // Shapes count in these 160 by 100 units: the filmstrip's band starts at 12 and is 136 wide, so
  // it ends at 148 and leaves 12 free on either side.
  return `<svg viewBox="0 0 160 100">${shapes}</svg>`;
}
