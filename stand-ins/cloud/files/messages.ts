import type { MessageInitShape } from "@bufbuild/protobuf";
import { AdmissionState, NodeKind, type ZmfsNodeSchema } from "~/packages/api/gen/zumo/zmfs/v1/types_pb.ts";
import type { Cloud } from "../cloud.ts";
import type { NodeRecord } from "../state.ts";

const states = {
  pending: AdmissionState.PENDING,
  ready: AdmissionState.READY,
  cancelled: AdmissionState.CANCELLED,
} as const;

export function nodeMessage(cloud: Cloud, node: NodeRecord): MessageInitShape<typeof ZmfsNodeSchema> {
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
    imageWidth: preview?.width,
    imageHeight: preview?.height,
  };
}
