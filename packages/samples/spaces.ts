import { samplePeople, sampleWorkspaces } from "./studio.ts";

const [maya, jonas, priya] = samplePeople;

interface SampleSpace {
  readonly workspaceId: string;
  readonly name: string;
  readonly purpose: string;
  /** Whoever made it comes first. */
  readonly memberIds: readonly string[];
  /** What was said there, the oldest first. */
  readonly conversation: readonly {
    readonly minutesAgo: number;
    readonly role: "user" | "agent";
    readonly text: string;
  }[];
  /** What came of it. */
  readonly files: readonly { readonly minutesAgo: number; readonly path: string; readonly file: string }[];
}

/** Where the studio works on the film together. */
export const sampleSpaces: readonly SampleSpace[] = [
  {
    workspaceId: sampleWorkspaces[0].id,
    name: "Kiln & Co",
    purpose: "The spring film for a small ceramics maker",
    memberIds: [maya.id, jonas.id, priya.id],
    conversation: [
      {
        minutesAgo: 26 * 60,
        role: "user",
        text: "The potter can give us two mornings next week. What should we have ready?",
      },
      {
        minutesAgo: 26 * 60 - 1,
        role: "agent",
        text: "Three things, in this order:\n\n1. **The table.** Bare wood photographs warmer than a cloth.\n2. **The cups.** Ask for two of each glaze, in case one chips.\n3. **A shot list.** Eight shots fit into a morning if nobody has to look for anything.\n\nI can write the shot list tonight.",
      },
      { minutesAgo: 95, role: "user", text: "Yes please. And leave room for one shot with steam." },
      {
        minutesAgo: 94,
        role: "agent",
        text: "Done: shot three is the steam, close and from the side, with the window behind it. Pour the water at the last moment, because good steam lasts about twenty seconds.",
      },
    ],
    files: [{ minutesAgo: 94, path: "Shot list.xlsx", file: "shot-list.xlsx" }],
  },
];
