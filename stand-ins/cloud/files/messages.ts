import type { MessageInitShape } from "@bufbuild/protobuf";
import {
  AdmissionState,
  type KitInfoSchema,
  NodeKind,
  type ZmfsNodeSchema,
} from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { NodeRecord } from "../records.ts";
import { contentOf } from "./contents.ts";
import { mediaType } from "./media-types.ts";
import { childNamed, nodeAtPath, type Tree } from "./tree.ts";

const states = {
  pending: AdmissionState.PENDING,
  ready: AdmissionState.READY,
  cancelled: AdmissionState.CANCELLED,
} as const;

/** A node as the app reads it; with its tree, a kit's folder tells what the kit is. */
export function nodeMessage(
  cloud: Cloud,
  node: NodeRecord,
  tree?: Tree,
): MessageInitShape<typeof ZmfsNodeSchema> {
  const admission = cloud.state.admissions[node.admissionId];
  const preview = admission && cloud.state.previews[admission.contentId];
  return {
    nodeId: node.id,
    parentNodeId: node.parentId,
    kind: node.kind === "file" ? NodeKind.FILE : NodeKind.DIRECTORY,
    name: node.name,
    mtimeNs: BigInt(node.mtimeNs),
    selection: admission && {
      state: states[admission.state],
      contentId: admission.contentId,
      length: BigInt(admission.length),
      admissionId: admission.id,
    },
    thumbhash: Buffer.from(preview?.thumbhash ?? "", "base64"),
    // A document's small picture has a size, and the document has none.
    ...(/^(?:image|video)\//.test(mediaType(node.name)) && {
      imageWidth: preview?.width,
      imageHeight: preview?.height,
    }),
    kit:
      tree && /.\.kit$/i.test(node.name) && node.kind === "directory" ? kitOf(cloud, tree, node) : undefined,
  };
}

/** Reads a kit's manifest as far as listings show it; a missing or damaged one leaves the folder's name. */
function kitOf(cloud: Cloud, tree: Tree, folder: NodeRecord): MessageInitShape<typeof KitInfoSchema> {
  const manifest = contentOf(cloud, childNamed(tree, folder.id, "kit.json"));
  const facts: Record<string, unknown> = {};
  try {
    if (manifest) Object.assign(facts, JSON.parse(manifest.toString()));
  } catch {
    // The kit's own page says what is wrong with the manifest.
  }
  const textOf = (key: string) => (typeof facts[key] === "string" ? facts[key].trim() : "");
  const cover = nodeAtPath(tree, folder.id, textOf("cover") || "kit.json");
  const coverContentId = cloud.state.admissions[cover?.admissionId ?? ""]?.contentId ?? "";
  const thumbhash = cloud.state.previews[coverContentId]?.thumbhash ?? "";
  return {
    name: textOf("name") || folder.name.slice(0, -".kit".length),
    kind: textOf("kind") || "other",
    coverContentId: thumbhash && coverContentId,
    coverThumbhash: Buffer.from(thumbhash, "base64"),
  };
}
