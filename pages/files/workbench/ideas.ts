import { assetUrl } from "~/pages/base/assets.ts";

/** What can be asked for, in the order of the tabs. */
export const ideaKindLabels = { images: "Images", video: "Video", "3d": "3D", tools: "Tools" } as const;

export type IdeaKind = keyof typeof ideaKindLabels;

/** A sample request, and what it makes. */
export interface Idea {
  readonly id: string;
  readonly kind: IdeaKind;
  readonly title: string;
  readonly prompt: string;
  readonly clip: string;
  readonly poster: string;
}

function makeIdea(id: string, kind: IdeaKind, title: string, prompt: string): Idea {
  const url = (ending: string): string => assetUrl(`idea-${id}.${ending}`, __IDEA_ASSETS__);
  return { id, kind, title, prompt, clip: url("mp4"), poster: url("webp") };
}

export const sampleIdeas: readonly Idea[] = [
  makeIdea(
    "image",
    "images",
    "Make an image",
    "Make a studio product shot of six small, boxy robots standing in a row on black. Give each a colour of its own.",
  ),
  makeIdea(
    "video",
    "video",
    "Make a video",
    "Make a five-second clip: a box on a white floor opens by itself, and a small robot pops out. Draft it at 480p first.",
  ),
  makeIdea(
    "previz",
    "3d",
    "Build a 3D scene",
    "Build a 3D scene in Blender of a fight inside a moving train, and give me a viewer in which I can fly the camera through it.",
  ),
  makeIdea(
    "motion",
    "video",
    "Make a motion piece",
    "Make a fifteen-second motion piece for our launch: bold type, our brand red, three quick scenes and an end card.",
  ),
  makeIdea(
    "cutout",
    "images",
    "Remove a background",
    "Remove the background from the photo I attached, and save the result as a transparent PNG.",
  ),
  makeIdea(
    "character",
    "images",
    "Design a character",
    "Design a character sheet of a small, boxy robot in sage green: front, three-quarter, side and face, on white.",
  ),
  makeIdea(
    "edit",
    "images",
    "Edit a photo",
    "Edit the photo I attached so that the robot’s body is charcoal grey. Leave everything else as it is.",
  ),
  makeIdea(
    "film",
    "video",
    "Turn a previz into film",
    "Turn the previz I approved into a photoreal video. Keep the camera and the timing, with dusk light and film grain.",
  ),
  makeIdea(
    "render",
    "3d",
    "Render in Blender",
    "Render a five-second turntable of a wooden shipping crate in Blender, in soft studio light on white.",
  ),
  makeIdea(
    "tool",
    "tools",
    "Build a live tool",
    "Build a live tool in the side panel that compares three colour options for a poster side by side.",
  ),
  makeIdea(
    "brand",
    "tools",
    "Learn my brand",
    "Read the brand guidelines in my files, and tell me which colours, type and tone you’ll follow.",
  ),
];
