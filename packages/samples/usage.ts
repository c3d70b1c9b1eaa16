import { sampleOrganizations } from "./studio.ts";

interface SampleUsage {
  readonly daysAgo: number;
  readonly model: string;
  readonly name: string;
  readonly kind: "thinking" | "media" | "compute";
  readonly credits: number;
  readonly computeSeconds?: number;
  /** Billed by a provider, for work with the organization's own key. */
  readonly billed?: { readonly provider: string; readonly dollars: number };
  /** Calls that the organization's key was refused for. */
  readonly fallbackCalls?: number;
}

/** What the studio's plan is, and what it has spent lately. */
export const sampleBilling = { organizationId: sampleOrganizations[0].id, plan: "pro" } as const;

export const sampleUsage: readonly SampleUsage[] = [
  { daysAgo: 24, model: "deep", name: "Deep thinking", kind: "thinking", credits: 4_180 },
  { daysAgo: 19, model: "picture", name: "Pictures", kind: "media", credits: 1_950 },
  { daysAgo: 12, model: "clip", name: "Short videos", kind: "media", credits: 7_200 },
  { daysAgo: 9, model: "deep", name: "Deep thinking", kind: "thinking", credits: 3_040 },
  {
    daysAgo: 6,
    model: "Small",
    name: "Cloud computer",
    kind: "compute",
    credits: 610,
    computeSeconds: 7_320,
  },
  {
    daysAgo: 5,
    model: "cadence-voice",
    name: "Cadence Voice",
    kind: "media",
    credits: 0,
    billed: { provider: "Cadence", dollars: 3.4 },
  },
  {
    daysAgo: 3,
    model: "lumen-picture",
    name: "Lumen Pictures",
    kind: "media",
    credits: 260,
    fallbackCalls: 4,
  },
  { daysAgo: 2, model: "voice", name: "Voice and music", kind: "media", credits: 870 },
  { daysAgo: 1, model: "quick", name: "Quick thinking", kind: "thinking", credits: 240 },
];

interface SampleProviderKey {
  readonly provider: string;
  readonly last4: string;
  readonly settings: Readonly<Record<string, string>>;
  readonly addedDaysAgo: number;
  readonly refusedDaysAgo?: number;
}

/** The studio's own keys for model providers, of which one was refused. */
export const sampleProviderKeys: readonly SampleProviderKey[] = [
  { provider: "cadence", last4: "x7Qe", settings: { region: "Europe" }, addedDaysAgo: 40 },
  { provider: "lumenworks", last4: "9fKd", settings: {}, addedDaysAgo: 33, refusedDaysAgo: 3 },
];
