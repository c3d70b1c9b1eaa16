import { samplePeople, sampleWorkspaces } from "./studio.ts";

interface SampleChat {
  readonly workspaceId: string;
  readonly personId: string;
  /** What the person wrote, the oldest first; the agent answers as it always does. */
  readonly messages: readonly {
    readonly minutesAgo: number;
    readonly text: string;
    /** What they answered when the agent asked. */
    readonly answer?: string;
    /** What they entered, and in which of the agent's pages. */
    readonly value?: Readonly<Record<string, string>>;
    readonly page?: string;
  }[];
}

const [maya, jonas, priya, tomas, ines] = samplePeople;
const [studio, press] = sampleWorkspaces;
const hour = 60;
const day = 24 * hour;

/** What people did with their agent before somebody starts the app for the first time. */
export const sampleChats: readonly SampleChat[] = [
  {
    workspaceId: studio.id,
    personId: jonas.id,
    messages: [
      { minutesAgo: 2 * day, text: "Kiln & Co wants something for spring. Give me a brief to fill in." },
      {
        minutesAgo: 2 * day - 9,
        text: "Here is my brief.",
        page: "briefs/film-brief.html",
        value: {
          name: "Morning at the kiln",
          audience: "newcomers",
          notes: "One table, real light, no voice",
        },
      },
      { minutesAgo: day, text: "Ask me something before you write anything", answer: "People who don’t" },
      { minutesAgo: day - 4, text: "Yes, please" },
      { minutesAgo: 2 * hour, text: "Now three posters for the shop window" },
    ],
  },
  {
    workspaceId: studio.id,
    personId: maya.id,
    messages: [
      { minutesAgo: 3 * day, text: "Ask me where the cup stands, with sketches", answer: "Off to the left" },
      { minutesAgo: day + 3 * hour, text: "Make the opening of the film" },
    ],
  },
  {
    workspaceId: studio.id,
    personId: priya.id,
    messages: [
      { minutesAgo: day + 5 * hour, text: "Make a price list for the spring cups" },
      { minutesAgo: 5 * hour, text: "Write a short melody for the end card" },
    ],
  },
  {
    workspaceId: studio.id,
    personId: tomas.id,
    messages: [{ minutesAgo: 7 * hour, text: "I need a vase for the shelf behind the table" }],
  },
  {
    workspaceId: press.id,
    personId: ines.id,
    messages: [
      { minutesAgo: 2 * day + hour, text: "Ask me who the book about Kiln & Co is for", answer: "Both" },
      { minutesAgo: 4 * hour, text: "Three pictures for its cover, please" },
    ],
  },
];
