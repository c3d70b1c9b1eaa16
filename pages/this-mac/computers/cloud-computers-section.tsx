/*
 * Lists the person's own cloud computers under a heading that tells how much of the organization's
 * limits is in use. The rows come from the computers, the figures from the size classes.
 */
import type { Computer, ComputerClass } from "~/packages/api/gen/zumo/compute/v1/computer_pb.ts";
import { EmptyState } from "~/pages/ui/empty-state.tsx";
import { SettingsSection } from "~/pages/ui/settings-rows.tsx";
import { joinFacts } from "../computer-texts.ts";
import { ComputerRow } from "./computer-row.tsx";

interface CloudComputersSectionProps {
  readonly classes: readonly ComputerClass[];
  /** The person's own. */
  readonly computers: readonly Computer[];
}

/** What runs in the cloud now, and how much more may. */
export function CloudComputersSection({ classes, computers }: CloudComputersSectionProps) {
  // Takes the usage of the first matching class that has one and doesn't add up the classes.
  const usageOf = (gpu: boolean) =>
    classes.find((one) => one.gpu === gpu && one.organizationUsage)?.organizationUsage;
  const [plain, gpu] = [usageOf(false), usageOf(true)];
  // Usages of 3 of 10 and 1 of 2 give "3 of 10 in use · GPU 1 of 2". With neither, the text is
  // empty and the heading stays without figures.
  const usage = joinFacts(
    plain && `${plain.count} of ${plain.limit} in use`,
    gpu && `GPU ${gpu.count} of ${gpu.limit}`,
  );
  return (
    <SettingsSection
      title="Cloud computers"
      action={usage && <span className="text-meta tabular-nums">{usage}</span>}
    >
      {computers.map((computer) => (
        <ComputerRow key={computer.id} computer={computer} mine />
      ))}
      {!computers.length && <EmptyState size="section" title="None running" />}
    </SettingsSection>
  );
}
