import {
  AdmissionState,
  type KitInfo,
  NodeKind,
  type ZmfsNode,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import { mimeTypeFromName } from "~/pages/base/file-types.ts";
import { dateOf } from "~/pages/base/nanoseconds.ts";
import { baseName, parentPath, shownNameOf } from "./path-names.ts";
import { isSkillFolderPath } from "./skill-paths.ts";

interface FileContent {
  readonly id: string;
  readonly sizeBytes: bigint;
  /** Empty when the name doesn't tell. */
  readonly mimeType: string;
  readonly thumbhash?: Uint8Array | undefined;
  /** In pixels; 0 when unknown. */
  readonly imageWidth: number;
  readonly imageHeight: number;
}

/** A file or folder as the pages show it. */
export interface FileEntry {
  /** Its path. */
  readonly id: string;
  readonly workspaceId: string;
  readonly path: string;
  /** As it is shown; empty for the root. */
  readonly name: string;
  readonly parentId?: string | undefined;
  readonly directory: boolean;
  /** Its upload isn't finished. */
  readonly pending: boolean;
  readonly updatedAt?: Date;
  readonly content?: FileContent | undefined;
  readonly kit?: KitInfo | undefined;
  readonly skill?: boolean;
}

const nodes = new WeakMap<FileEntry, ZmfsNode>();

export function toFileEntry(workspaceId: string, path: string, node: ZmfsNode): FileEntry {
  const directory = node.kind === NodeKind.DIRECTORY;
  const entry: FileEntry = {
    id: path,
    workspaceId,
    path,
    name: shownNameOf(path),
    parentId: path === "/" ? undefined : parentPath(path),
    directory,
    pending: node.selection?.state === AdmissionState.PENDING,
    updatedAt: dateOf(node.mtimeNs),
    content: directory ? undefined : contentOf(node, shownNameOf(path)),
    kit: directory ? node.kit : undefined,
    skill: directory && isSkillFolderPath(path),
  };
  nodes.set(entry, node);
  return entry;
}

/** What the service said of an entry; nothing for one that was made up here. */
export function rawEntryOf(entry: FileEntry): ZmfsNode | undefined {
  return nodes.get(entry);
}

/** The same file in another place. */
export function entryAt(entry: FileEntry, path: string): FileEntry {
  const node = rawEntryOf(entry);
  return node ? toFileEntry(entry.workspaceId, path, { ...node, name: baseName(path) }) : entry;
}

/** An entry for a path that the service hasn't been asked about. */
export function placeholderFileEntry(workspaceId: string, path: string, contentId = ""): FileEntry {
  const name = shownNameOf(path);
  return {
    id: path,
    workspaceId,
    path,
    name,
    directory: false,
    pending: false,
    content: {
      id: contentId,
      sizeBytes: 0n,
      mimeType: mimeTypeFromName(name),
      imageWidth: 0,
      imageHeight: 0,
    },
  };
}

/** For whoever wants the file as it is by now, whatever was shown of it. */
export function withAnyContent(entry: FileEntry): FileEntry {
  return { ...entry, content: undefined };
}

export function isPlainFolder({ directory, kit, skill }: FileEntry): boolean {
  return directory && !kit && !skill;
}

/** Whether people may move, rename, delete or drop into it. */
export function isEditableEntry(entry: FileEntry | undefined): boolean {
  return entry !== undefined && !entry.pending && !/^\/\.zmfs(?:\/|$)/.test(entry.path);
}

function contentOf({ selection, ...node }: ZmfsNode, name: string): FileContent | undefined {
  return (
    selection && {
      id: selection.contentId,
      sizeBytes: selection.length,
      mimeType: mimeTypeFromName(name),
      thumbhash: node.thumbhash.length > 0 ? node.thumbhash : undefined,
      imageWidth: node.imageWidth,
      imageHeight: node.imageHeight,
    }
  );
}
