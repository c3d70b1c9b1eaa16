/** How far the installation of a renderer has come. */
type InstallProgress =
  | { readonly phase: "downloading"; readonly received: number; readonly total: number }
  | { readonly phase: "checking" | "placing" | "probing" | "installed" };

const phases: Readonly<Record<string, "checking" | "placing" | "probing">> = {
  "checking the download": "checking",
  "placing it": "placing",
  "checking it renders": "probing",
};

/** Reads the newest phase from what the installation has written; nothing before the first one. */
export function parseInstallProgress(output: string): InstallProgress | undefined {
  for (const line of output.trimEnd().split("\n").toReversed()) {
    const download = /^downloading (\d+) of (\d+) bytes$/.exec(line);
    if (download) return { phase: "downloading", received: Number(download[1]), total: Number(download[2]) };
    const phase = Object.hasOwn(phases, line) && phases[line];
    if (phase) return { phase };
    if (line.startsWith("installed ")) return { phase: "installed" };
  }
  return undefined;
}
