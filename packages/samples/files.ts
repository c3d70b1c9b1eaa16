import { sampleOrganizations, samplePeople, sampleWorkspaces } from "./studio.ts";

export type SampleFile = {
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
} & ({ readonly text: string } | { readonly file: string });

const [maya] = samplePeople;
const [studio] = sampleWorkspaces;

const mine = { workspaceId: studio.id, place: "personal", ownerId: maya.id, authorId: maya.id } as const;
const shared = { workspaceId: studio.id, place: "library", ownerId: "", authorId: maya.id } as const;

/** The studio's work in progress: a film for a small ceramics maker. */
export const sampleFiles: readonly SampleFile[] = [
  {
    ...shared,
    path: "Studio notes.md",
    text: `# ${sampleOrganizations[0].name}\n\nShared pictures, fonts and templates live here. Ask Jonas before you change a logo.\n`,
  },
  {
    ...mine,
    path: "Kiln & Co/Brief.md",
    text: "# Kiln & Co: spring film\n\nThirty seconds, one table, morning light. The cups are the story.\n",
  },
];
