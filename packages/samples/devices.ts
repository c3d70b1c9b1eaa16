import { samplePeople, sampleWorkspaces } from "./studio.ts";

const [maya, jonas, priya] = samplePeople;
const hour = 60;
const day = 24 * hour;

interface SampleDevice {
  readonly personId: string;
  readonly client: "browser" | "ios" | "cli";
  readonly browser: string;
  readonly operatingSystem: string;
  readonly model: string;
  readonly signedInMinutesAgo: number;
  readonly usedMinutesAgo: number;
}

/** Where people are signed in besides the app that is started. */
export const sampleDevices: readonly SampleDevice[] = [
  {
    personId: jonas.id,
    client: "ios",
    browser: "",
    operatingSystem: "iOS",
    model: "iPhone",
    signedInMinutesAgo: 64 * day,
    usedMinutesAgo: 25,
  },
  {
    personId: jonas.id,
    client: "browser",
    browser: "Safari",
    operatingSystem: "macOS",
    model: "",
    signedInMinutesAgo: 21 * day,
    usedMinutesAgo: 3 * day,
  },
  {
    personId: jonas.id,
    client: "cli",
    browser: "",
    operatingSystem: "macOS",
    model: "",
    signedInMinutesAgo: 12 * day,
    usedMinutesAgo: 12 * day - hour,
  },
];

interface SampleMac {
  readonly workspaceId: string;
  readonly ownerId: string;
  readonly name: string;
  readonly sharedWith: readonly string[];
  readonly seenMinutesAgo: number;
}

/** The Macs that people have lent to the agents. */
export const sampleMacs: readonly SampleMac[] = [
  {
    workspaceId: sampleWorkspaces[0].id,
    ownerId: jonas.id,
    name: "Edit suite",
    sharedWith: [maya.id],
    seenMinutesAgo: 5 * hour,
  },
  {
    workspaceId: sampleWorkspaces[0].id,
    ownerId: priya.id,
    name: "Priya’s MacBook Pro",
    sharedWith: [jonas.id, maya.id],
    seenMinutesAgo: 40,
  },
];
