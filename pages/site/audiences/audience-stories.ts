/*
 * Holds the words and figure data for the pages of creators, brands, studios and agencies, with no
 * markup. One table gives each audience its headline, intro and closing lines, a second its five
 * sections in order, and a third one picture address, all keyed by the same type. A section's
 * visual is tagged by its kind, and AudienceStoryFigure chooses the drawing from that tag. The
 * picture for a formats figure comes from the third table and not from the section, so whoever
 * renders a section has to pass both. The tables are built once, when the module loads.
 */
import { botLooks } from "~/pages/base/look-media.ts";
import { siteAssetUrl } from "../pieces/site-asset-url.ts";
import type { Audience } from "../site-audiences.ts";
import { campaignImages } from "./use-cases.ts";

/** The audiences whose pages tell a story in five parts. */
export type StoryAudience = Exclude<Audience, "marketers" | "developers">;

/**
 * The tuple makes a missing or a third string a compile error. A pair is either one phrase cut in
 * the middle, as in "Meet your new" and "production team", or two statements, as in "One idea" and
 * "A whole crew", and neither half ends in a full stop. The review visual uses the same type for
 * its pair of file names.
 */
type TwoLines = readonly [string, string];

/**
 * One entry of a figure with three parts. The same shape serves members of a team, stages of a
 * process and formats, so what the two texts mean depends on the kind of the visual that holds
 * them.
 */
interface Item {
  /**
   * Doubles as the React key in Steps and Formats, so the three titles within one visual have to
   * differ.
   */
  readonly title: string;
  /**
   * For a team this tells what the member is busy with or how far it has come, for steps what the
   * stage covers, and for formats the name of the shape. That name does not set the shape: Formats
   * cuts the second picture to portrait and the other two to squares, whatever the copy says. The
   * portrait entry therefore has to stand second, as in Shop, Stories, Newsletter with Square,
   * Portrait, Square.
   */
  readonly copy: string;
}

/**
 * Exactly three values, checked at compile time. Formats counts on this: it lays its entries out
 * in three columns and gives the middle one another shape, so a fourth would drop to a second row.
 */
type Three<Value> = readonly [Value, Value, Value];

/**
 * What a section's figure shows, told apart by kind. Team, steps and formats share one member
 * because their data is the same and only the drawing differs. Checking the kind for "team"
 * therefore leaves an object whose type still allows all three, which is why the components that
 * draw them name the three together. A new kind needs a member here and a case in Content, which
 * does not compile until the case is there.
 */
export type StoryVisual =
  | { readonly kind: "team" | "steps" | "formats"; readonly title: string; readonly items: Three<Item> }
  /** A folder's name ends with a slash; the note is a request by the person. */
  | {
      readonly kind: "files";
      readonly title: string;
      /**
       * Handed to FileList in this order. The type sets no limit on the number; the lists below
       * hold three or four names.
       */
      readonly files: readonly string[];
      /**
       * Has to sound like the person speaking, because Files sets it as a quote under the list.
       * "Show me the harbor an hour before sunrise." works there, while a description of the
       * folder would not.
       */
      readonly note: string;
    }
  /** What the person says of the work, and what the agent answers. */
  | { readonly kind: "review"; readonly note: string; readonly reply: string; readonly files: TwoLines }
  | {
      /**
       * Drawn from top to bottom in the order of these fields: title, input, numbered steps,
       * output, next. It is also the one kind whose figure can end in a link, which Workflow adds
       * when the products flag is on.
       */
      readonly kind: "workflow";
      readonly title: string;
      /**
       * What goes into one run, in everyday words. Read it together with the output, since the
       * pair shows the gain: "Three photos and a product sheet" turns into "14 images and a short
       * film".
       */
      readonly input: string;
      /**
       * Short commands in the order in which they run. Workflow uses each text as its React key,
       * so no two of the three may be alike.
       */
      readonly steps: Three<string>;
      /**
       * What one run leaves behind, drawn in the same kind of box as the input but in heavier
       * type.
       */
      readonly output: string;
      /** What the next run will be like. */
      readonly next: string;
    };

/**
 * The texts that belong to an audience as a whole and not to one section. All of them are
 * required, so an audience cannot be added with a part left out.
 */
interface Story {
  readonly headline: TwoLines;
  readonly intro: string;
  readonly closing: TwoLines;
}

/**
 * One part of a story. Words and figure sit together because they refer to each other: the copy
 * that speaks of a square for the shop goes with a formats visual whose first item is Shop,
 * Square. Changing one usually means changing the other.
 */
interface StorySection {
  /**
   * Distinct within each audience's list, and at present across all four lists. Give a copied
   * section a new id, or the two can no longer be told apart by it.
   */
  readonly id: string;
  readonly title: TwoLines;
  readonly copy: string;
  /**
   * Chosen to suit the copy and not fixed by position, and a kind may come back within one story.
   * The creators' sections, for example, run team, files, steps, review, files.
   */
  readonly visual: StoryVisual;
}

/**
 * The record needs an entry for each StoryAudience. That type is Audience less two names, so a
 * name added to Audience causes a compile error here, and in the two tables below, until it has
 * its content or is excluded as well. The annotation also lets the compiler read each pair of
 * strings as TwoLines; without it, a headline would widen to an array of any length.
 */
export const audienceStories: Readonly<Record<StoryAudience, Story>> = {
  creators: {
    headline: ["Meet your new", "production team"],
    intro:
      "Bring the idea. Zumo’s agents edit, design and build with you, from the first cut to the last export.",
    closing: ["Make the thing", "you keep thinking about"],
  },
  brands: {
    headline: ["Build your", "content factory"],
    intro:
      "Bring your catalog and your art direction. Zumo’s agents turn them into content for every product and channel.",
    closing: ["Put your content factory", "to work"],
  },
  studios: {
    headline: ["Imagine the world", "Then build it"],
    intro:
      "Bring references and concepts. Zumo’s agents turn them into characters, places and scenes that you can film.",
    closing: ["There’s more to this world", "Keep building"],
  },
  agencies: {
    headline: ["Win the pitch", "Make the work"],
    intro: "Bring a production team to every client brief, from the first idea to the files you hand over.",
    closing: ["Make room", "for the bigger brief"],
  },
};

/**
 * The order of a list is the order of its story: the creators' one goes from the crew and the
 * first material through a rough cut to revisions and finished files. The type allows any number
 * of sections, so keeping five for each audience is up to whoever edits the lists. Formats occurs
 * only under brands, so among the pictures in audienceHeroImages only the one for brands ends up
 * in such a figure for now, though the record type asks for all four.
 */
export const audienceStorySections: Readonly<Record<StoryAudience, readonly StorySection[]>> = {
  creators: [
    {
      id: "production-team",
      title: ["One idea", "A whole crew"],
      copy: "Talk to one agent. It brings in others for the edit, the graphics and the sound, and they work at the same time. You hear from them when there is something to see.",
      visual: {
        kind: "team",
        title: "Tonight’s crew",
        items: [
          { title: "Editor", copy: "Cutting the interview to twelve minutes" },
          { title: "Motion designer", copy: "Animating the chapter titles" },
          { title: "Sound mixer", copy: "Cleaning up the street recording" },
        ],
      },
    },
    {
      id: "starting-point",
      title: ["Start with", "whatever you have"],
      copy: "A folder of clips, a voice memo, a sketch on paper. Put it in your files and say what you have in mind. Zumo looks through it before it asks.",
      visual: {
        kind: "files",
        title: "Rooftop set",
        files: ["footage/", "voice-memo.m4a", "poster-sketch.png"],
        note: "There’s a film in here somewhere. Help me find it.",
      },
    },
    {
      id: "production",
      title: ["From rough", "to ready"],
      copy: "Zumo works the way a production does. You see a first version early, while it is still easy to change your mind.",
      visual: {
        kind: "steps",
        title: "The music video",
        items: [
          { title: "Rough cut", copy: "The story, with temporary titles" },
          { title: "Picture and sound", copy: "Color, graphics and the final mix" },
          { title: "Exports", copy: "One for the channel, three for phones" },
        ],
      },
    },
    {
      id: "revisions",
      title: ["Say what", "feels off"],
      copy: "You don’t have to know the name of the tool. Point at the moment and say what bothers you. The next version answers it, and the last one is still there.",
      visual: {
        kind: "review",
        note: "The drop comes too early. Let the crowd breathe first.",
        reply: "I gave the crowd four more bars and moved the lights to the drop.",
        files: ["rooftop-v3.mp4", "rooftop-project/"],
      },
    },
    {
      id: "working-files",
      title: ["The files", "are yours"],
      copy: "You get more than a finished video. The project, the scenes and every layer are in your folder, ready for the next idea or for your own hands.",
      visual: {
        kind: "files",
        title: "Everything from this video",
        files: ["rooftop-final.mp4", "titles.blend", "stems/", "thumbnails/"],
        note: "Use the same titles for the next episode.",
      },
    },
  ],
  brands: [
    {
      id: "brand-foundation",
      title: ["It knows", "your brand"],
      copy: "Keep your guidelines, your product shots and the campaigns you love in one Space. Every piece of work starts from there, so you never explain the brand twice.",
      visual: {
        kind: "files",
        title: "Brand library",
        files: ["brand-guide.pdf", "product-shots/", "approved-campaigns/", "logo.svg"],
        note: "Use the warm light from the spring campaign.",
      },
    },
    {
      id: "art-direction",
      title: ["You direct", "Zumo produces"],
      copy: "Say what works and what doesn’t, as you would on set. Zumo takes the note into every image it belongs to, not just the one you looked at.",
      visual: {
        kind: "review",
        note: "The leather looks like plastic. Lower the light and let the grain show.",
        reply: "Done for all twelve shots. The grain is easiest to see in the close-up.",
        files: ["bag-close-up.png", "bag-studio-set/"],
      },
    },
    {
      id: "catalog-production",
      title: ["Every product", "gets its moment"],
      copy: "A hundred products don’t need a hundred briefs. Set the direction once, and agents work through the catalog side by side.",
      visual: {
        kind: "team",
        title: "Autumn catalog",
        items: [
          { title: "Studio shots", copy: "48 of 60 products finished" },
          { title: "Lifestyle scenes", copy: "Placing the boots in the rain" },
          { title: "Product films", copy: "Rendering the first ten" },
        ],
      },
    },
    {
      id: "delivery-formats",
      title: ["One campaign", "Every format"],
      copy: "The shop needs a square, the feed a portrait, the billboard something else again. Zumo composes each one anew, so that nothing important is cut off.",
      visual: {
        kind: "formats",
        title: "The new bag, everywhere",
        items: [
          { title: "Shop", copy: "Square" },
          { title: "Stories", copy: "Portrait" },
          { title: "Newsletter", copy: "Square" },
        ],
      },
    },
    {
      id: "repeatable-production",
      title: ["What worked once", "works again"],
      copy: "Zumo writes the production down as a workflow. When the next collection arrives, it runs again with new products and the same care.",
      visual: {
        kind: "workflow",
        title: "New product, ready to sell",
        input: "Three photos and a product sheet",
        steps: ["Retouch the photos", "Build the scenes", "Make every format"],
        output: "14 images and a short film",
        next: "Next run: the winter collection, with the same steps.",
      },
    },
  ],
  studios: [
    {
      id: "world-guide",
      title: ["Write down", "how it works"],
      copy: "Every world has rules. Keep them in a guide beside your references, and each agent reads it before it builds anything.",
      visual: {
        kind: "files",
        title: "The floating market",
        files: ["world-guide.md", "moodboard/", "map-sketch.png"],
        note: "Nothing here is older than the flood. Keep the wood pale.",
      },
    },
    {
      id: "characters",
      title: ["Meet the people", "who live there"],
      copy: "Start with a drawing or a sentence. Zumo explores who that person might be, then keeps the face, the clothes and the colors the same in every scene.",
      visual: {
        kind: "steps",
        title: "The ferry pilot",
        items: [
          { title: "Explore", copy: "Nine sketches from one sentence" },
          { title: "Decide", copy: "A sheet with moods and a costume" },
          { title: "Build", copy: "A model, ready to be posed" },
        ],
      },
    },
    {
      id: "environments",
      title: ["Build places", "you can walk through"],
      copy: "Environments are real 3D scenes, not just pictures. Move the camera, change the hour, and open the file in Blender whenever you like.",
      visual: {
        kind: "files",
        title: "Harbor district",
        files: ["harbor.blend", "rooftops.blend", "materials/", "lighting-tests/"],
        note: "Show me the harbor an hour before sunrise.",
      },
    },
    {
      id: "sequences",
      title: ["Put a camera", "in the world"],
      copy: "Plan the shots, see them move, then render the ones that matter. Sound and edit grow together with the picture.",
      visual: {
        kind: "steps",
        title: "The chase",
        items: [
          { title: "Storyboard", copy: "Eighteen frames from the script" },
          { title: "Previz", copy: "Camera and timing in gray" },
          { title: "Final shots", copy: "Light, texture and sound" },
        ],
      },
    },
    {
      id: "shared-world",
      title: ["Build it", "together"],
      copy: "Artists, writers and agents work in one Space. Everyone sees the newest version, and notes reach whoever is building.",
      visual: {
        kind: "review",
        note: "The tower hides the moon. Can it stand on the other bank?",
        reply: "Moved it across the water, and checked the three shots that show it.",
        files: ["tower-v5.blend", "shot-12-preview.mp4"],
      },
    },
  ],
  agencies: [
    {
      id: "pitch",
      title: ["Show the idea", "Not a placeholder"],
      copy: "Clients buy what they can see. Walk into the room with directions made from their own products, and change one overnight if they ask.",
      visual: {
        kind: "steps",
        title: "Thursday’s pitch",
        items: [
          { title: "Understand", copy: "The brief, the brand and its rivals" },
          { title: "Explore", copy: "Six territories, three worth showing" },
          { title: "Present", copy: "Key visuals and a short film for each" },
        ],
      },
    },
    {
      id: "approved-direction",
      title: ["Approved", "means approved"],
      copy: "When the client has said yes, put it in their Space. From then on every agent starts from the approved direction, and from nothing older.",
      visual: {
        kind: "files",
        title: "Form & Field",
        files: ["approved-direction.pdf", "key-visual.png", "tone-of-voice.md"],
        note: "This is the one. Make everything else follow it.",
      },
    },
    {
      id: "campaign-production",
      title: ["The whole media plan", "at once"],
      copy: "Film, stills, banners and social run side by side. Your people direct and decide, and agents do the hours.",
      visual: {
        kind: "team",
        title: "Spring campaign",
        items: [
          { title: "Film", copy: "Editing the 30-second version" },
          { title: "Stills", copy: "Retouching the hero images" },
          { title: "Social", copy: "Adapting both for eleven placements" },
        ],
      },
    },
    {
      id: "client-revisions",
      title: ["Round three", "without the sigh"],
      copy: "Paste the client’s notes as they came. Zumo finds every file they touch, makes the changes, and tells you what it did about each one.",
      visual: {
        kind: "review",
        note: "Client says: more product, less sky. And the new logo, please.",
        reply:
          "Both done in all eleven formats. The billboard needed a new crop, so have a look at that one first.",
        files: ["billboard-v3.png", "round-three/"],
      },
    },
    {
      id: "next-brief",
      title: ["Start the next brief", "further ahead"],
      copy: "What you built for one campaign is ready for the next. Workflows stay with the client, and so does all that was learned on the way.",
      visual: {
        kind: "workflow",
        title: "Campaign to placements",
        input: "A key visual and the media plan",
        steps: ["Compose each format", "Set the copy", "Check the brand rules"],
        output: "Every placement, named and sorted",
        next: "Next run: the summer campaign, from the same plan.",
      },
    },
  ],
};

/** What the figures of formats show, each cut in its own way. */
export const audienceHeroImages: Readonly<Record<StoryAudience, string>> = {
  creators: botLooks[0]!.cutout.image,
  agencies: siteAssetUrl(campaignImages.bag),
  studios: siteAssetUrl(campaignImages.world),
  brands: siteAssetUrl(campaignImages.bag),
};
