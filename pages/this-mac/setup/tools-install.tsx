import { useId, useState } from "react";
import {
  type LocalTools,
  type LocalToolsPackage,
  LocalToolsState,
} from "~/packages/api/gen/zumo/desktop/v1/local_computer_pb.ts";
import { Fold } from "~/pages/ui/fold.tsx";
import { ProgressBar } from "~/pages/ui/progress.tsx";
import { ShowMore } from "~/pages/ui/show-more.tsx";
import { joinFacts } from "../computer-texts.ts";
import { formatMegabytes, toolsInstallPercent } from "../mac-texts.ts";

/** How far the install of the tools is. */
export function ToolsInstallProgress({ tools }: { readonly tools: LocalTools | undefined }) {
  const percent = toolsInstallPercent(tools);
  const amount =
    percent !== undefined && tools && `${formatMegabytes(tools.done)} of ${formatMegabytes(tools.total)}`;
  return (
    <div role="status" className="grid gap-2">
      <ProgressBar label="Installing Zumo’s tools" value={percent} />
      <p className="min-h-4 text-meta tabular-nums">
        {tools?.state === LocalToolsState.INSTALLING ? joinFacts(tools.message, amount) : "Starting…"}
      </p>
    </div>
  );
}

/** What the tools are made of, for those who want to know. */
export function ToolPackageList({ packages }: { readonly packages: readonly LocalToolsPackage[] }) {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  if (!packages.length) return null;
  return (
    <div>
      <ShowMore open={isOpen} onOpenChange={setOpen} controls={id}>
        Details
      </ShowMore>
      <Fold shown={isOpen}>
        <ul id={id} className="mt-1 max-h-40 overflow-y-auto rounded-lg bg-fill px-3 py-2 font-mono text-xs">
          {packages.map(({ name, version }) => (
            <li key={name} className="py-0.5 wrap-anywhere">
              {name} {version}
            </li>
          ))}
        </ul>
      </Fold>
    </div>
  );
}
