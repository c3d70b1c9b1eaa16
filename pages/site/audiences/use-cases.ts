/*
 * Holds the example campaigns that a page can show to each audience, as typed constants with no
 * logic of their own. Each case joins shared texts with a look, and the look's kind decides
 * whether a picture, a label or three variant texts must come with it. Pictures are named by key,
 * and the key leads to a file name through the image map, so cases never hold file names
 * themselves. A reader picks an audience, takes its three cases in order, and checks a case's kind
 * before reading the fields that belong to that kind.
 */
import type { Audience } from "../site-audiences.ts";

/** Pictures of example campaigns. */
export const campaignImages = {
  bag: "generated-bag-campaign.webp",
  sneaker: "generated-sneaker-campaign.webp",
  beauty: "generated-cosmetics-assets.webp",
  creator: "hero-dj.webp",
  world: "idea-previz.webp",
  scene: "idea-film.webp",
} as const;

/**
 * Taken from the keys of the map, so a new picture needs one new entry there and no second list.
 * Removing or renaming a key stops compilation at the cases that still use it. Several cases may
 * share a key: "bag" stands behind four of them, and a new file for it changes all four.
 */
type CampaignImage = keyof typeof campaignImages;

/** What an example shows, and what its picture needs for that. */
type UseCaseLook =
  | { readonly kind: "edit" | "world"; readonly image: CampaignImage; readonly label: string }
  | { readonly kind: "shorts" | "localize"; readonly image: CampaignImage }
  | {
      /**
       * The literal sets this member apart from the rest of the union. After a check for
       * "variants", TypeScript knows that three texts are there and that no label is. A case
       * written with this kind and a label in place of the texts doesn't compile.
       */
      readonly kind: "variants";
      /**
       * One picture serves all three variants, so it has to suit each of their texts.
       * "Personalized campaigns" sets the commute, the weekend and the everyday beside the same
       * "bag".
       */
      readonly image: CampaignImage;
      /**
       * A tuple of exactly three, so a reader can take positions 0 to 2 without a check, and a
       * case with two or four texts is rejected. Counts in the other texts are separate wording:
       * "Creative testing" lists three angles here and promises nine ads in its file text.
       */
      readonly variants: readonly [string, string, string];
    }
  | { readonly kind: "motion"; readonly label: string }
  | { readonly kind: "api" | "pipeline" };

/**
 * The intersection spreads over the union, so each kind of look gets the shared texts and a check
 * of kind still narrows the whole case. An interface couldn't extend this union, which is why it's
 * a type alias. Reading image before such a check doesn't compile, because the "motion", "api" and
 * "pipeline" looks have none.
 */
export type UseCase = UseCaseLook & {
  /**
   * Names the one case, not the audience's whole set. All titles in the data differ, but the type
   * doesn't demand it, so keep that in mind before using one as a key.
   */
  readonly title: string;
  /**
   * Whole sentences addressed to the visitor, unlike the brief, which is worded as the visitor's
   * own request to the team.
   */
  readonly copy: string;
  /** An example request. */
  readonly brief: string;
  /**
   * Free text of any length: "Launch videos" has five entries and the other cases have four.
   * Nothing checks the words against a list, so a misspelled skill compiles. The same skill may
   * return in other cases, as "Captions" does, but no case names one twice.
   */
  readonly skills: readonly string[];
  /** What comes out. */
  readonly file: string;
};

/**
 * What one audience gets: a heading, a line below it and its cases. The cases are a tuple and not
 * an array, so the large first one is certain to exist, and changing their order changes which one
 * that is.
 */
interface UseCases {
  /**
   * Heads the whole set, so it speaks to the audience and doesn't name a single case.
   */
  readonly title: string;
  /**
   * Has to hold for all three cases together, so look at it again when one of them is replaced.
   */
  readonly intro: string;
  /** The first is shown large. */
  readonly cases: readonly [UseCase, UseCase, UseCase];
}

/**
 * The Record makes the list complete: a new name in Audience fails to compile until it has an
 * entry here, and a lookup by any Audience gives a value without a check. The annotation also
 * hides the literal values from readers. For example, developers.cases[0] is written with kind
 * "api", yet its type is the general UseCase, so a reader still has to check kind. The readonly
 * marks work at compile time and freeze nothing at run time.
 */
export const useCasesByAudience: Readonly<Record<Audience, UseCases>> = {
  creators: {
    title: "Your footage has more in it",
    intro: "Film it once. Let your team find the story. Publish it everywhere.",
    cases: [
      {
        title: "YouTube edits",
        copy: "Hand over the raw footage. Zumo finds the story, cuts to it, and leaves you a timeline you can change.",
        brief: "Find the best twelve minutes in last night’s set, and open with the crowd.",
        skills: ["Story edit", "Color", "Sound mix", "Titles"],
        file: "A finished .mp4 and the editable project",
        kind: "edit",
        image: "creator",
        label: "The story is in the footage",
      },
      {
        title: "Short-form edits",
        copy: "Every long video holds a few short ones. Get them cut, captioned and framed for a phone.",
        brief: "Make three vertical clips from the new episode, each with a hook in the first second.",
        skills: ["Clip finding", "Reframing", "Captions", "Hooks"],
        file: "Three vertical .mp4 files with captions",
        kind: "shorts",
        image: "creator",
      },
      {
        title: "VFX and motion graphics",
        copy: "Titles, tracked graphics and small effects, made for your footage and in your style.",
        brief: "Animate the chapter titles so that they move with the camera.",
        skills: ["Titles", "Tracking", "Compositing", "3D text"],
        file: "Rendered shots and a Blender scene",
        kind: "motion",
        label: "Make your mark",
      },
    ],
  },
  marketers: {
    title: "Put the next campaign in motion",
    intro: "One product story. A film for every audience. New versions whenever you need them.",
    cases: [
      {
        title: "Launch videos",
        copy: "Start with the product and what you know about it. Get a launch film, and the cuts for every channel.",
        brief: "Make a 30-second launch film for the new bag, in the tone of our spring campaign.",
        skills: ["Script", "Storyboard", "Voiceover", "Edit", "Formats"],
        file: "A launch film in three formats, with its project",
        kind: "edit",
        image: "bag",
        label: "Meet your next everyday",
      },
      {
        title: "Creative testing",
        copy: "Test the idea, not just the headline. Zumo makes variations that differ in what matters.",
        brief: "Try three angles for the running shoe: distance, speed and the first morning run.",
        skills: ["Concepts", "Copy", "Image variations", "Naming"],
        file: "Nine ads, named for your test",
        kind: "variants",
        image: "sneaker",
        variants: ["Go further", "Made to move", "Find your pace"],
      },
      {
        title: "Personalized campaigns",
        copy: "Keep the product and the brand. Change the scene, the words and the moment for each audience.",
        brief: "Adapt the campaign for commuters, weekend travelers and everyday use.",
        skills: ["Audience briefs", "Scene changes", "Copy", "Exports"],
        file: "A set of images and films for each audience",
        kind: "variants",
        image: "bag",
        variants: ["For the commute", "For the weekend", "For the everyday"],
      },
    ],
  },
  agencies: {
    title: "From the pitch to the final handoff",
    intro: "Show more ideas. Make the one that wins. Keep every client’s work apart.",
    cases: [
      {
        title: "New business pitches",
        copy: "Walk in with directions that look like the real thing, made from the client’s own products.",
        brief: "Show three directions for the skincare pitch on Thursday, each with a key visual.",
        skills: ["Research", "Moodboards", "Key visuals", "Decks"],
        file: "Three directions and a pitch deck",
        kind: "variants",
        image: "beauty",
        variants: ["Direction one", "Direction two", "Direction three"],
      },
      {
        title: "Campaign production",
        copy: "Once the client has approved a direction, every deliverable follows from it.",
        brief: "Produce everything on the media plan from the approved key visual.",
        skills: ["Film", "Stills", "Retouching", "Formats"],
        file: "All deliverables, sorted by channel",
        kind: "edit",
        image: "bag",
        label: "One direction. Every deliverable.",
      },
      {
        title: "Content across accounts",
        copy: "Each client has a Space with files and a style of its own. Agents never mix them up.",
        brief: "Make this week’s posts for all three sports accounts.",
        skills: ["Client Spaces", "Style guides", "Scheduling sets", "Review"],
        file: "A week of posts for each client",
        kind: "variants",
        image: "sneaker",
        variants: ["Client one", "Client two", "Client three"],
      },
    ],
  },
  studios: {
    title: "Build the world, scene by scene",
    intro: "Start with a reference. Add what belongs there. Film it when it feels real.",
    cases: [
      {
        title: "World development",
        copy: "Turn references and notes into places that fit together, as working scenes and not just as pictures.",
        brief: "Build the industrial district from the world guide, with the elevated railway.",
        skills: ["Concept art", "3D layout", "Lighting", "World guide"],
        file: "A .blend scene and concept frames",
        kind: "world",
        image: "world",
        label: "Industrial district",
      },
      {
        title: "Character development",
        copy: "Explore who lives in your world, and keep them the same person in every shot.",
        brief: "Show the two market sellers in three moods, and keep their colors.",
        skills: ["Character sheets", "Expressions", "Costumes", "Turnarounds"],
        file: "Character sheets and 3D models",
        kind: "world",
        image: "scene",
        label: "Character exploration",
      },
      {
        title: "Cinematic sequences",
        copy: "Move from a storyboard to a sequence with camera, light and sound, then change what doesn’t work yet.",
        brief: "Follow the train from the market to the rooftops, at dusk.",
        skills: ["Previz", "Camera", "Rendering", "Sound"],
        file: "An edited sequence and its scenes",
        kind: "edit",
        image: "scene",
        label: "From market to rooftop",
      },
    ],
  },
  brands: {
    title: "From every product to every channel",
    intro: "Bring the catalog. Set the direction. Keep the content coming.",
    cases: [
      {
        title: "Product imagery",
        copy: "From one good photo of each product, get studio shots, scenes and details that look like your brand.",
        brief: "Shoot the new bags in the studio, outdoors, and up close.",
        skills: ["Retouching", "Scenes", "Shadows", "Crops"],
        file: "A set of images for each product",
        kind: "variants",
        image: "bag",
        variants: ["Studio shot", "Lifestyle scene", "Material detail"],
      },
      {
        title: "Seasonal campaigns",
        copy: "Keep what people know about you, and give it a new season.",
        brief: "Turn the summer campaign into an autumn one. Same shoe, new light.",
        skills: ["Art direction", "Film", "Color", "Music"],
        file: "A campaign film and its stills",
        kind: "edit",
        image: "sneaker",
        label: "A new season. The same you.",
      },
      {
        title: "Content for every market",
        copy: "Say it in the words of each market, with pictures that belong there.",
        brief: "Adapt the skincare launch for France and Japan.",
        skills: ["Translation", "Typography", "Local scenes", "Review"],
        file: "Localized images and films",
        kind: "localize",
        image: "beauty",
      },
    ],
  },
  developers: {
    title: "From a request to finished files",
    intro: "Send a brief from your code. Follow the work. Collect the files.",
    cases: [
      {
        title: "Brief-to-video",
        copy: "Your users describe what they want. Your product sends the brief, and gets back a finished film.",
        brief: "Make a launch video from these product photos, in two formats.",
        skills: ["Planning", "Generation", "Editing", "Encoding"],
        file: "Two .mp4 files and the project",
        kind: "api",
      },
      {
        title: "Catalog-to-content",
        copy: "Run one creative workflow over every product in a catalog.",
        brief: "Make a hero image and a short clip for each new product.",
        skills: ["ZumoScript", "Batch runs", "Retouching", "Exports"],
        file: "Images and video for each product",
        kind: "pipeline",
      },
      {
        title: "Recording-to-clips",
        copy: "Turn the recordings in your product into clips that people want to share.",
        brief: "Find the three best moments in this stream, and caption them.",
        skills: ["Transcription", "Clip finding", "Reframing", "Captions"],
        file: "Three vertical .mp4 files",
        kind: "shorts",
        image: "creator",
      },
    ],
  },
};
