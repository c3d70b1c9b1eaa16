/*
 * Answers the file calls of a simulated page from a fixed list: the sample files plus a page, two
 * motion pieces and a sound defined here. A repository id picks the shared or the personal part of
 * that list in filesOf, and the lookups of files, nodes and children build on it. Folders aren't
 * stored but follow from the paths, and one trimmed path serves as node id, content id and
 * admission id. Reads hand out an address rather than bytes. Nothing is kept between calls, and
 * uploads end in an error.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import {
  AdmissionState,
  NodeKind,
  RenditionStatus,
  type ZmfsNodeSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { FileService } from "~/packages/api/gen/zumo/zmfs/v1/zmfs_pb.ts";
import { sampleFiles } from "~/packages/samples/files.ts";
import { sampleWorkspaces } from "~/packages/samples/studio.ts";
import { sampleFileAddress } from "./sample-addresses.ts";
import { simulatedNowMs } from "./ui-states.ts";

type Node = MessageInitShape<typeof ZmfsNodeSchema>;

/**
 * The ids that the workspace answers hand out and filesOf tells apart; library and space lead to
 * the same files.
 */
export const simulatedRepositories = {
  personal: "simulated-files",
  library: "simulated-library",
  space: "simulated-space",
} as const;

/** Two cups on a table, blurred: close enough to every sample picture until that is there. */
const thumbhash = new Uint8Array([
  0x2e, 0x19, 0x06, 0x0c, 0x82, 0x9a, 0x85, 0x97, 0x7f, 0x88, 0x78, 0x6b, 0xa6, 0x84, 0xb7, 0x72, 0x9f, 0x5b,
  0xf7,
]);

/** The sample files, to be read and looked at. */
export function simulatedFiles(isStorageFull: boolean): Partial<ServiceImpl<typeof FileService>> {
  // Serves both upload calls: since it ends by throwing, its type never fits the result of either.
  const refuseUpload = (): never => {
    if (!isStorageFull) throw new ConnectError("Simulated states keep no new files.", Code.Unavailable);
    // The third argument is the error's metadata, so a client can read storage_full from a header
    // instead of parsing the message.
    throw new ConnectError("QUOTA_EXHAUSTED: the organization’s storage is full", Code.ResourceExhausted, {
      "x-zumo-error-code": "storage_full",
    });
  };
  return {
    resolvePath: async ({ repository, path }) => ({ entry: await nodeAt(repository?.repoId, path) }),
    stat: async ({ repository, nodeId }) => ({ entry: await nodeAt(repository?.repoId, nodeId) }),
    listDirectory: async ({ repository, directoryNodeId }) => ({
      entries: await childrenOf(repository?.repoId, directoryNodeId),
    }),
    // A folder's id ends as missing here, since fileAt matches whole file paths.
    openRead({ repository, nodeId }) {
      const file = fileAt(repository?.repoId, nodeId);
      if (!file) throw missing();
      return { downloadUrl: addressOf(file), length: lengthOf(file), contentId: nodeId };
    },
    // An id without a picture gets NONE instead of an error, so it doesn't cost the others in the
    // same call their thumbnails.
    getThumbnails: ({ repository, contentIds }) => ({
      thumbnails: contentIds.map((contentId) => {
        const picture = pictureOf(fileAt(repository?.repoId, contentId));
        return picture
          ? { contentId, status: RenditionStatus.READY, url: picture }
          : { contentId, status: RenditionStatus.NONE };
      }),
    }),
    createAttachment: refuseUpload,
    beginUploads: refuseUpload,
  };
}

type SampleFile = (typeof sampleFiles)[number];

/** What an agent asks with when words won't do. */
const colourwayPage: SampleFile = {
  workspaceId: sampleWorkspaces[0].id,
  place: "personal",
  ownerId: "",
  authorId: "",
  path: "apps/colourway/index.html",
  text: `<!doctype html>
<title>Colourway</title>
<form>
  <div class="zk-seg" role="group" aria-label="Colourway">
    <button type="button" aria-pressed="true">Sage and sand</button>
    <button type="button" aria-pressed="false">Terracotta</button>
    <button type="button" aria-pressed="false">Blue hour</button>
  </div>
  <button class="zk-btn zk-primary">Use these colours</button>
</form>
`,
};

/** A motion piece of one scene. */
function motionPiece(name: string, title: string, sky: string): SampleFile {
  // The spread comes first, so workspace, place and owner are borrowed while path and text are
  // replaced.
  return {
    ...colourwayPage,
    path: `motion/${name}/index.html`,
    text: `<!doctype html>
<meta name="zumo-kit" content="motion">
<title>${title}</title>
<style>
  h1 { position: absolute; left: 96px; top: 250px; margin: 0; font-size: 88px; animation: rise 0.8s both; }
  @keyframes rise { from { translate: 0 60px; opacity: 0; } }
</style>
<body data-width="1280" data-height="720">
  <section data-seg="one" data-title="${title}" data-duration="4" style="background: ${sky}; color: white">
    <h1>${title}</h1>
  </section>
</body>
`,
  };
}

/**
 * Built while the module loads, so colourwayPage must stay declared above: motionPiece reads it at
 * once.
 */
const motionPieces = [
  motionPiece("launch", "Launch film", "linear-gradient(#3b6978, #84a9ac)"),
  motionPiece("shop-loop", "Loop for the shop", "linear-gradient(#7a4a3a, #d9a679)"),
];

/** A sound in a format that tasks make, which the chat plays. */
const madeSound: SampleFile = {
  workspaceId: sampleWorkspaces[0].id,
  place: "personal",
  ownerId: "",
  authorId: "",
  path: "Kiln & Co/Film/Morning theme.m4a",
  file: "morning-theme.ogg",
};

/**
 * An undefined or unknown id falls through to the personal files.
 */
function filesOf(repository = ""): readonly SampleFile[] {
  // A Space has what everybody shares.
  const isShared = repository === simulatedRepositories.library || repository === simulatedRepositories.space;
  const place = isShared ? "library" : "personal";
  return [...sampleFiles, colourwayPage, madeSound, ...motionPieces].filter(
    (file) => file.place === place && file.workspaceId === sampleWorkspaces[0].id,
  );
}

/** A file's path is its id, and that of its content. */
function fileAt(repository: string | undefined, path: string): SampleFile | undefined {
  return filesOf(repository).find((file) => file.path === trimmed(path));
}

async function nodeAt(repository: string | undefined, path: string): Promise<Node> {
  const place = trimmed(path);
  const file = fileAt(repository, place);
  const picture = pictureOf(file);
  // "apps/colourway/index.html" gets the parent "apps/colourway" and the name "index.html"; "apps"
  // gets the parent "root"; the root itself has no parent and no name. The time becomes a BigInt
  // before it is multiplied, because nanoseconds since 1970 exceed what a number holds exactly.
  const node = {
    nodeId: place || rootId,
    parentNodeId: place.includes("/") ? place.slice(0, place.lastIndexOf("/")) : place && rootId,
    name: place.split("/").at(-1) ?? "",
    mtimeNs: BigInt(simulatedNowMs) * 1_000_000n,
  };
  if (file)
    return {
      ...node,
      kind: NodeKind.FILE,
      selection: {
        state: AdmissionState.READY,
        contentId: place,
        length: lengthOf(file),
        admissionId: place,
      },
      ...(picture && { thumbhash, ...(await sizeOf(picture)) }),
    };
  // A folder exists as long as some file lies under it. The added slash keeps "app" from matching
  // "apps/colourway/index.html", and the root skips the check, so it exists even without files.
  if (place && !filesOf(repository).some((one) => one.path.startsWith(`${place}/`))) throw missing();
  return { ...node, kind: NodeKind.DIRECTORY };
}

function childrenOf(repository: string | undefined, folder: string): Promise<Node[]> {
  // Takes a folder id as nodeAt gives it, without a slash at the end. For "apps" the start is
  // "apps/", which leaves "colourway" of "apps/colourway/index.html". A folder nobody knows gives
  // an empty list, not an error.
  const start = folder === rootId ? "" : `${folder}/`;
  const names = filesOf(repository)
    .filter(({ path }) => path.startsWith(start))
    .map(({ path }) => path.slice(start.length).split("/")[0]!);
  // The Set merges files of one subfolder: both motion pieces give "motion", which is listed once.
  // Sorting goes by character code, so capitals come before small letters.
  return Promise.all([...new Set(names)].toSorted().map((name) => nodeAt(repository, start + name)));
}

const rootId = "root";

/**
 * Takes one slash off each end, so "/apps/" and "apps" name the same node, and turns the root's id
 * into the empty path that the lookups work with.
 */
function trimmed(path: string): string {
  return path === rootId ? "" : path.replace(/^\/|\/$/g, "");
}

function addressOf(file: SampleFile): string {
  // Encoding is needed because a bare # would start the URL's fragment and cut a motion piece off
  // at its first colour.
  if ("text" in file) return `data:text/plain;charset=utf-8,${encodeURIComponent(file.text)}`;
  return sampleFileAddress(file.file);
}

function pictureOf(file: SampleFile | undefined): string | undefined {
  if (!file || "text" in file) return undefined;
  // A picture given with the sample wins; otherwise a webp or svg file is its own picture.
  // "morning-theme.ogg" is neither, so the result is falsy and callers test for that.
  const picture = file.picture ?? (/\.(?:webp|svg)$/.test(file.file) ? file.file : "");
  return picture && sampleFileAddress(picture);
}

async function sizeOf(picture: string): Promise<Pick<Node, "imageWidth" | "imageHeight">> {
  const image = new Image();
  image.src = picture;
  // The natural size is known once the image is decoded. If that fails, the promise rejects, and
  // with it nodeAt and a listing that contains the file.
  await image.decode();
  return { imageWidth: image.naturalWidth, imageHeight: image.naturalHeight };
}

/** Only texts are at hand with their size; the others pass for a usual one. */
function lengthOf(file: SampleFile): bigint {
  // Counts UTF-8 bytes, not characters.
  return BigInt("text" in file ? new TextEncoder().encode(file.text).length : 480_000);
}

/**
 * Returns the error and leaves the throw to the caller, where TypeScript then sees that the path
 * ends.
 */
function missing(): ConnectError {
  return new ConnectError("This file is no longer available.", Code.NotFound);
}
