/*
 * Turns the facts of a computer into short texts for display. Cloud computers are told by size,
 * local ones by system and chip. Empty facts drop out when the line is joined, so callers can pass
 * conditions in place of texts.
 */
import { type Computer, ComputerKind } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { Architecture, OperatingSystem } from "~/packages/api/gen/zumo/compute/v1/node_pb.ts";

/** What kind of machine it is, in a few words. */
export function computerSpecLabel({
  kind,
  operatingSystem,
  architecture,
  computerClass,
}: Pick<Computer, "kind" | "operatingSystem" | "architecture" | "computerClass">): string {
  if (kind !== ComputerKind.LOCAL) {
    const { sizeName = "", vcpuCount = 0, memoryGib = 0 } = computerClass ?? {};
    // A zero stays zero through `&&` and is dropped: "Large" with 4 vCPUs and no memory figure
    // gives "Large · 4 vCPU". Without a class the result is an empty string.
    return joinFacts(sizeName, vcpuCount && `${vcpuCount} vCPU`, memoryGib && `${memoryGib} GB RAM`);
  }
  if (operatingSystem === OperatingSystem.LINUX) return "Linux";
  if (architecture === Architecture.ARM64) return "Apple silicon";
  return architecture === Architecture.AMD64 ? "Intel Mac" : "Mac";
}

export function computerSharingText({ sharedWithCount: count }: Pick<Computer, "sharedWithCount">): string {
  return count ? `Shared with ${count} ${count === 1 ? "person" : "people"}` : "Only you";
}

/** The facts there are, in one line. */
export function joinFacts(...facts: readonly (string | 0 | false | undefined)[]): string {
  return facts.filter(Boolean).join(" · ");
}
