/*
 * Holds the text of the cloud service pages and the types that keep it complete. Each record takes
 * its name, path and description from `cloudServiceEntries` and adds the longer copy that one page
 * shows. The keys are derived from those entries, so a service added there fails to compile until
 * it has a record here. `cloudServices` is for looking up one service by its key, and
 * `cloudServiceList` is for walking through them in order. Everything is plain constant data,
 * built once when the module loads.
 */
import { cloudServiceEntries } from "./cloud-service-entries.ts";

/**
 * The one shape for the story, the capabilities, the steps, the audiences and the questions, so
 * the page can hand whole lists to `Steps` and `Points` without converting them. It isn't
 * exported: other modules reach it through the fields of `CloudService`.
 */
interface Point {
  /**
   * What it says depends on the list: a benefit among the capabilities, an instruction among the
   * steps, a group of people among the audiences, and a full question among the questions.
   */
  readonly title: string;
  /**
   * One or two short sentences of plain text that complete the title. Being a string, it can't
   * carry links or other elements.
   */
  readonly copy: string;
}

/**
 * Works out to "gateway" | "workflows" | "storage" | "computers" | "artifacts". Renaming a key in
 * the entries therefore shows up as a type error in the record below and in its `visual`, rather
 * than as a page with missing text.
 */
export type CloudServiceKey = keyof typeof cloudServiceEntries;

/**
 * All that one service page needs. `name`, `to` and `description` arrive by spreading the
 * service's entry, and the other fields are written out in the record. The pages and the list
 * share the same objects, and `readonly` keeps code from changing them, though only at compile
 * time.
 */
export interface CloudService {
  /**
   * Short enough to be reused inside other text: the document title, the subject of the mail, and
   * the link on the pages of the other services.
   */
  readonly name: string;
  /**
   * A union of the five literal paths, not just a string, because the entries are declared `as
   * const`. That lets the router's `Link` check the path against the routes it knows. The path
   * also serves as the service's identity when a page leaves itself out of its list of links, so
   * no two services may share one: each would then be missing from the other's list.
   */
  readonly to: (typeof cloudServiceEntries)[CloudServiceKey]["to"];
  /**
   * Used twice: as the description of the `SitePage` and as the lead under the heading. It has to
   * make sense on its own, without the heading above it.
   */
  readonly description: string;
  /** Its picture, and its place on the overview. */
  readonly visual: CloudServiceKey;
  /**
   * The large heading on the page, a claim such as "Every media model, one gateway". The title of
   * the document is a different text, made from `name`.
   */
  readonly title: string;
  /** For the pages of the other services. */
  readonly short: string;
  /** The problem it solves. */
  readonly story: Point;
  /**
   * Shown beside the story and passed to `Steps` as `unordered`, so no item should rely on the one
   * before it. The type allows a list of any length, even an empty one, so the compiler won't
   * notice a section left without items.
   */
  readonly capabilities: readonly Point[];
  /**
   * One worked example of the service in use, shown in the inverse panel. Its parts tell a single
   * story: what the input names should be used up by the steps, and the last step should arrive at
   * the output. Change them together.
   */
  readonly workflow: {
    /**
     * Heads the panel and names the example rather than the service, as in "A week of ads on
     * demand" for Workflows.
     */
    readonly title: string;
    /**
     * Sets the scene in a sentence or two, and stands right above the input and the output.
     */
    readonly intro: string;
    /**
     * A phrase without a full stop, since it stands alone under the label "START WITH". Several
     * things are joined with a plus sign, as in "A product photo + the sizes needed".
     */
    readonly input: string;
    /**
     * The counterpart of `input`, under "COME AWAY WITH" and below the arrow. For the same example
     * it reads "A finished ad set in Storage".
     */
    readonly output: string;
    /**
     * Here the order carries meaning, and `Steps` gets the list without `unordered`. For Computers
     * it runs: start a computer, mount the project, do the production work, hand back the result.
     * A step put in the wrong place would break the account.
     */
    readonly steps: readonly Point[];
  };
  /**
   * Goes to `Points` under the heading "Where it fits in your business", which is the same for
   * each service. The title names who it is for, and the copy says what they would do with it.
   */
  readonly audiences: readonly Point[];
  /**
   * Goes to `Points` under "A few useful details". The title is the visitor's question and the
   * copy answers it directly, often with a "Yes" or a "No" first, so the two have to be edited as
   * a pair.
   */
  readonly questions: readonly Point[];
  /** How it goes together with the others. */
  readonly connection: string;
  /** The question at the end. */
  readonly cta: string;
}

/**
 * The type asks for exactly one record per key, so a missing service and an unknown one both fail
 * to compile. In each record the entry is spread first, which means that a `description` written
 * below it would replace the shared one here, while `cloudServiceEntries` kept the old text.
 * `visual` repeats the key by hand: the type accepts any of the five keys, so a copied record with
 * the old value would compile and show another service's picture.
 */
export const cloudServices: Readonly<Record<CloudServiceKey, CloudService>> = {
  gateway: {
    ...cloudServiceEntries.gateway,
    visual: "gateway",
    title: "Every media model, one gateway",
    short: "Image, video and 3D models through one API.",
    story: {
      title: "A new model shouldn’t mean a new integration",
      copy: "Your stills come from fal. A new video model on Runway looks promising, and finance has just signed with Google Cloud. With one API in between, changing the model is a change of one parameter.",
    },
    capabilities: [
      {
        title: "Every model in one place",
        copy: "Requests and results keep one shape, whichever provider runs the job.",
      },
      {
        title: "Your accounts or ours",
        copy: "Run on Zumo’s provider accounts and pay with Zumo credits, or bring your own keys, contracts and rates.",
      },
      {
        title: "Know the cost first",
        copy: "See a price before a job runs, and keep a record of what each one cost.",
      },
    ],
    workflow: {
      title: "Try a new video model without touching the pipeline",
      intro: "A product makes its stills through fal, and wants to test Runway for the video step.",
      input: "An existing fal setup + a brief",
      output: "Clips from two providers, side by side",
      steps: [
        { title: "Connect your keys", copy: "Add the fal and Runway accounts that you already have." },
        {
          title: "Keep the stills where they are",
          copy: "The image step goes on as before, through the gateway.",
        },
        {
          title: "Point the video step at Runway",
          copy: "Only the name of the model changes in the request.",
        },
        {
          title: "Compare and choose",
          copy: "Look at both clips with their costs, and keep the one you like.",
        },
      ],
    },
    audiences: [
      { title: "Creative apps", copy: "Offer your users every model without an integration for each." },
      {
        title: "Studios with contracts",
        copy: "Use the rates you have negotiated, from every tool you run.",
      },
      {
        title: "Teams testing models",
        copy: "Send one brief to several models and compare what comes back.",
      },
    ],
    questions: [
      {
        title: "Whose account runs the request?",
        copy: "You choose: Zumo’s account with the provider, or your own.",
      },
      {
        title: "Which providers are included?",
        copy: "fal, Runway, Google Vertex AI and AI Studio, Higgsfield, Runware and more. New models are added as they ship.",
      },
      {
        title: "Do I need the Zumo agent?",
        copy: "No. Any app, agent or pipeline can call Gateway.",
      },
    ],
    connection:
      "Save what Gateway makes to Storage, finish it on Computers, and wrap the steps in a Workflow when they work.",
    cta: "Which models are in your pipeline?",
  },
  workflows: {
    ...cloudServiceEntries.workflows,
    visual: "workflows",
    title: "Turn a workflow into an endpoint",
    short: "Hosted workflows your product calls as an API.",
    story: {
      title: "A workflow that works should be easy to run again",
      copy: "You know how a product photo becomes a set of ads: generate, retouch, resize, export. Host that process behind an endpoint, and a product, a spreadsheet or a nightly job can run it with new inputs.",
    },
    capabilities: [
      {
        title: "Put a contract around the work",
        copy: "Define what goes in and which files come back. The steps behind the endpoint can change without breaking whoever calls it.",
      },
      {
        title: "Every call is a run",
        copy: "Quick jobs return their result. Longer ones return a run that you can follow, with its progress and finished files.",
      },
      {
        title: "Agentic or scripted",
        copy: "Let an agent plan its own steps, or have a ZumoScript run the same ones every time.",
      },
    ],
    workflow: {
      title: "A week of ads on demand",
      intro: "When a store adds a product, its admin calls a hosted workflow for the week’s set of ads.",
      input: "A product photo + the sizes needed",
      output: "A finished ad set in Storage",
      steps: [
        { title: "Define the request", copy: "A photo, a short brief and a list of sizes." },
        { title: "Call the endpoint", copy: "A run comes back at once." },
        {
          title: "Follow the run",
          copy: "Progress streams in while models generate, retouch and resize each ad.",
        },
        { title: "Use the files", copy: "The finished ads land in Storage, ready for the store." },
      ],
    },
    audiences: [
      {
        title: "Commerce and marketing tools",
        copy: "Give every product its pictures at the press of a button.",
      },
      { title: "Agencies", copy: "Turn what worked for one client into a service for the next." },
      { title: "Developers", copy: "Call media production like any other function." },
    ],
    questions: [
      {
        title: "How is this different from the Zumo API?",
        copy: "The API gives you Zumo’s own agent for open-ended briefs. Workflows runs a process that you define, with set inputs and outputs.",
      },
      {
        title: "Does the request stay open until the work finishes?",
        copy: "No. Long work returns a run that you can follow.",
      },
      {
        title: "Where do the results go?",
        copy: "Back to whoever called, and into Storage beside the run.",
      },
    ],
    connection:
      "Workflows reach their models through Gateway, keep files in Storage and run tools on Computers. Artifacts can give a workflow an interface.",
    cta: "Which workflow should become an endpoint?",
  },
  storage: {
    ...cloudServiceEntries.storage,
    visual: "storage",
    title: "Storage that knows what’s in your files",
    short: "Versioned media storage you can search by description.",
    story: {
      title: "Find the shot, not the filename",
      copy: "Nobody remembers what IMG_2231 shows. Every image and video is described and indexed as it lands, so people and agents find a file by what is in it.",
    },
    capabilities: [
      {
        title: "Search by what’s in the file",
        copy: "Images are described and videos transcribed on arrival.",
      },
      {
        title: "A folder your tools understand",
        copy: "A project mounts on a Mac, a cloud computer or your own server, with ordinary paths.",
      },
      {
        title: "History for every file",
        copy: "Every change is a version, and a whole project can be branched.",
      },
    ],
    workflow: {
      title: "One library every agent can search",
      intro: "Years of a brand’s shoots, renders and ads become references for its agents.",
      input: "A library of shoots, renders and ads",
      output: "The right references, in seconds",
      steps: [
        { title: "Bring the library in", copy: "Mount it or upload it, with its folders as they are." },
        { title: "Let it index", copy: "Every file gets a description, a transcript or a thumbnail." },
        { title: "Search by description", copy: "Results come ranked, each with its path." },
        { title: "Make the next piece", copy: "New work is saved beside its references as a new version." },
      ],
    },
    audiences: [
      { title: "Brands and studios", copy: "Put the archive to work for the next campaign." },
      { title: "Media pipelines", copy: "Keep every input, output and version in one place." },
      { title: "Agent developers", copy: "Give agents files that are still there tomorrow." },
    ],
    questions: [
      {
        title: "How is this different from a bucket?",
        copy: "It is a filesystem, with versions, branches and search built in.",
      },
      {
        title: "What gets indexed?",
        copy: "Images and video are described or transcribed. Every file can be searched by name and gets a thumbnail.",
      },
      {
        title: "What is it built on?",
        copy: "ZmFS, the filesystem behind Zumo’s own projects and its drive on the Mac.",
      },
    ],
    connection: "Storage is mounted on Computers, filled by Gateway, and served to people through Artifacts.",
    cta: "Where does your media live today?",
  },
  computers: {
    ...cloudServiceEntries.computers,
    visual: "computers",
    title: "Computers for creative work",
    short: "CPU and GPU machines with creative tools ready to run.",
    story: {
      title: "The model call is only part of the job",
      copy: "After generation comes production: trimming, rendering, scripting, assembling. That runs on a real machine, with the tools already there.",
    },
    capabilities: [
      {
        title: "The tools that already do the job",
        copy: "FFmpeg, Blender and Python are ready. Other packages are installed when a task needs them.",
      },
      {
        title: "GPUs when the work needs them",
        copy: "You pay for the time they run, and for nothing in between.",
      },
      {
        title: "The machine is temporary, the work isn’t",
        copy: "Each computer starts clean. Storage keeps what went in and what came out.",
      },
    ],
    workflow: {
      title: "From generated clips to a finished video",
      intro: "Gateway makes the raw clips. A computer makes the video you can deliver.",
      input: "Generated clips + audio + brief",
      output: "An assembled video in Storage",
      steps: [
        { title: "Start a computer", copy: "Choose CPU or GPU. It is ready in moments." },
        { title: "Mount the project", copy: "Clips, audio and brief are there as ordinary files." },
        { title: "Do the production work", copy: "Cut, mix and encode with tools such as FFmpeg." },
        {
          title: "Hand back the result",
          copy: "It is saved to Storage. The computer is gone when the job is done.",
        },
      ],
    },
    audiences: [
      {
        title: "Agent developers",
        copy: "Let your agent use real software in a place that is safe to break.",
      },
      { title: "Media products", copy: "Render and encode without a farm of your own." },
      { title: "3D and rendering", copy: "Run Blender on a GPU for as long as a frame takes." },
    ],
    questions: [
      {
        title: "Is this hosted inference?",
        copy: "No. Computers run the tools around your model calls.",
      },
      {
        title: "Can I use my own agent?",
        copy: "Yes, through the API. Or let Zumo’s agent use one.",
      },
      {
        title: "What happens when a computer stops?",
        copy: "It is deleted. What was written to Storage stays.",
      },
    ],
    connection:
      "Every computer has Storage mounted and reaches models through Gateway. Steps that prove themselves become a Workflow.",
    cta: "What does your agent need to run?",
  },
  artifacts: {
    ...cloudServiceEntries.artifacts,
    visual: "artifacts",
    title: "Turn agent work into apps people use",
    short: "A home for agent-built sites, galleries and tools.",
    story: {
      title: "The result should keep working after the chat",
      copy: "A microsite, a review gallery or a configurator is more than a file. It needs an address, something to run on, and a place for its data.",
    },
    capabilities: [
      {
        title: "Review before you publish",
        copy: "See a preview built from the agent’s project. The proposed version is kept apart from the live one.",
      },
      {
        title: "Give the app its own state",
        copy: "Records and files outlive each build.",
      },
      {
        title: "Deliver inside your experience",
        copy: "Use a stable address, or embed the app in your product with access tied to your customers.",
      },
    ],
    workflow: {
      title: "A client review gallery",
      intro: "An agency’s agent builds a page on which the client picks favorites among the concepts.",
      input: "Concept images + a brief for the page",
      output: "A published gallery that keeps every pick",
      steps: [
        { title: "Build from the project", copy: "The page declares where picks and comments are stored." },
        { title: "Open a preview", copy: "Look at it as the client will, before they do." },
        { title: "Publish it", copy: "Share a stable link, or embed the gallery." },
        { title: "Run the next round", copy: "Publish a new version. Earlier picks and comments stay." },
      ],
    },
    audiences: [
      { title: "Agencies", copy: "Give every client a place to look, choose and comment." },
      { title: "Creative apps", copy: "Let your users publish what their agents build." },
      { title: "Brand teams", copy: "Launch a campaign’s page together with the campaign." },
    ],
    questions: [
      {
        title: "Is an artifact just a hosted file?",
        copy: "It can be a static site, or an app with request handlers, records and files of its own.",
      },
      {
        title: "Can an app live inside my product?",
        copy: "Yes. Embed it, with access tied to your customers’ accounts.",
      },
      {
        title: "Where does the app come from?",
        copy: "From Storage, where its source and media live.",
      },
    ],
    connection:
      "Storage holds an artifact’s source and media, Computers build and test it, and Workflows give it something to call.",
    cta: "What could your agent build for your customers?",
  },
};

/**
 * `Object.values` follows the order in which the keys are written above, so the list runs Gateway,
 * Workflows, Storage, Computers, Artifacts. That order comes from this module, not from
 * `cloudServiceEntries`: to move a service, move it in both. The items are the very objects in
 * `cloudServices`, not copies.
 */
export const cloudServiceList = Object.values(cloudServices);
