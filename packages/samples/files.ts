import { samplePeople, sampleWorkspaces } from "./studio.ts";
import { studioTexts } from "./texts.ts";

type SampleFile = {
  readonly workspaceId: string;
  readonly place: "library" | "personal";
  /** Whose file it is, in a personal place; empty in the Library. */
  readonly ownerId: string;
  readonly authorId: string;
  /** From the place's root, without a leading "/". */
  readonly path: string;
  /** A picture that stands for a file the service can't draw. */
  readonly picture?: string;
  /** A document's pages. */
  readonly pdf?: string;
  /** How loud a sound is, where the service can't read its format. */
  readonly peaks?: string;
  /** How long the service takes to make them. */
  readonly preparingMs?: number;
} & ({ readonly text: string } | { readonly file: string });

const [maya, jonas] = samplePeople;
const [studio] = sampleWorkspaces;

const mine = { workspaceId: studio.id, place: "personal", ownerId: maya.id, authorId: maya.id } as const;
const shared = { workspaceId: studio.id, place: "library", ownerId: "", authorId: jonas.id } as const;

/** The studio's work in progress, a film for a maker of cups, and what everybody there shares. */
export const sampleFiles: readonly SampleFile[] = [
  { ...shared, path: "Studio notes.md", text: studioTexts.notes },
  { ...shared, path: "Templates/End card.svg", file: "end-card.svg" },
  { ...shared, path: "Tidewater.kit/kit.json", text: studioTexts.brandKit },
  { ...shared, path: "Tidewater.kit/logo.svg", file: "tidewater-logo.svg" },
  { ...shared, path: "Tidewater.kit/palette.svg", file: "tidewater-palette.svg" },

  { ...mine, path: "MEMORY.md", text: studioTexts.memories },
  { ...mine, path: ".zumo/SOUL.md", text: studioTexts.personality },
  { ...mine, path: ".zumo/memory/how-maya-likes-drafts.md", text: studioTexts.memory },
  { ...mine, path: "Skills/frame-notes/SKILL.md", text: studioTexts.skill },
  { ...mine, path: "Skills/frame-notes/prompts.md", text: studioTexts.skillPrompts },

  { ...mine, path: "Kiln & Co/Brief.md", text: studioTexts.brief },
  { ...mine, path: "Kiln & Co/Treatment.pdf", file: "treatment.pdf" },
  { ...mine, path: "Kiln & Co/Shooting book.pdf", file: "shooting-book.pdf" },
  { ...mine, path: "Kiln & Co/Pitch.pptx", file: "pitch.pptx", pdf: "pitch.pdf" },
  { ...mine, path: "Kiln & Co/Shot list.xlsx", file: "shot-list.xlsx" },
  { ...mine, path: "Kiln & Co/Papers/Production ledger.xlsx", file: "production-ledger.xlsx" },
  { ...mine, path: "Kiln & Co/Voice-over.docx", file: "voice-over.docx", pdf: "voice-over.pdf" },
  {
    ...mine,
    path: "Kiln & Co/Papers/Call sheet.docx",
    file: "call-sheet.docx",
    pdf: "call-sheet.pdf",
    preparingMs: 180_000,
  },
  // It has a password.
  { ...mine, path: "Kiln & Co/Papers/Location contract.docx", file: "location-contract.docx" },
  { ...mine, path: "Kiln & Co/Papers/Old pitch.pptx", text: studioTexts.damagedDeck },
  { ...mine, path: "Kiln & Co/Deliveries.csv", text: studioTexts.deliveries },
  { ...mine, path: "Kiln & Co/Film/First look.mp4", file: "first-look.mp4", picture: "two-cups.webp" },
  {
    ...mine,
    path: "Kiln & Co/Film/Second look, with music.mp4",
    file: "look-with-music.mp4",
    picture: "wide-table.webp",
    peaks: "look-with-music.peaks.json",
  },
  {
    ...mine,
    path: "Kiln & Co/Film/Morning theme.ogg",
    file: "morning-theme.ogg",
    peaks: "morning-theme.peaks.json",
  },
  { ...mine, path: "Kiln & Co/Stills/Morning table.webp", file: "morning-table.webp" },
  { ...mine, path: "Kiln & Co/Stills/Two cups.webp", file: "two-cups.webp" },
  { ...mine, path: "Kiln & Co/Stills/Glaze, close.webp", file: "cup-close.webp" },
  { ...mine, path: "Kiln & Co/Stills/Sage cup.webp", file: "sage-cup.webp" },
  { ...mine, path: "Kiln & Co/Stills/Whole table.webp", file: "wide-table.webp" },
  { ...mine, path: "Kiln & Co/Sage cup.glb", file: "sage-cup.glb" },
  { ...mine, path: "Kiln & Co/Models/Cup carousel.glb", file: "cup-carousel.glb" },
  { ...mine, path: "Kiln & Co/Models/First try.glb", text: studioTexts.damagedModel },
  { ...mine, path: "Kiln & Co/Sage cup.kit/kit.json", text: studioTexts.cupKit },
  { ...mine, path: "Kiln & Co/Sage cup.kit/Front.webp", file: "sage-cup.webp" },
  { ...mine, path: "Kiln & Co/Sage cup.kit/angles/Close.webp", file: "cup-close.webp" },
  { ...mine, path: "Kiln & Co/Sage cup.kit/angles/With its sister.webp", file: "two-cups.webp" },
  { ...mine, path: "Kiln & Co/Sage cup.kit/model.glb", file: "sage-cup.glb" },
  { ...mine, path: "Moodboard/Blue stack.webp", file: "blue-stack.webp" },
  { ...mine, path: "Moodboard/Bowls from above.webp", file: "bowls-from-above.webp" },
  { ...mine, path: "Moodboard/Dusk.webp", file: "dusk-still.webp" },
  { ...mine, path: "Moodboard/Terracotta.webp", file: "terracotta-vase.webp" },
];
