import { sampleOrganizations } from "./studio.ts";

interface SampleUsage {
  readonly daysAgo: number;
  readonly model: string;
  readonly name: string;
  readonly kind: "thinking" | "media" | "compute";
  readonly credits: number;
  readonly computeSeconds?: number;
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
  { daysAgo: 2, model: "voice", name: "Voice and music", kind: "media", credits: 870 },
  { daysAgo: 1, model: "quick", name: "Quick thinking", kind: "thinking", credits: 240 },
];
