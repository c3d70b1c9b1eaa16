export type ModelStatus = "loading" | "ready" | "error" | "unsupported" | "paused";

export type ReportModelStatus = (status: ModelStatus, detail?: string) => void;

/** What a person is told when a model can't be shown. */
export function modelErrorStatus(error: unknown): readonly [status: ModelStatus, text: string] {
  const message = error instanceof Error ? error.message : String(error);
  if (message.includes("empty scene")) return ["unsupported", "This 3D file has nothing to show."];
  if (message.includes("too detailed"))
    return ["unsupported", "This model is too detailed to be shown here."];
  if (message.includes("external resource"))
    return ["unsupported", "This model needs files outside the GLB, so it can't be shown here."];
  if (message.includes("DRACOLoader"))
    return ["unsupported", "This file uses Draco compression, which the viewer can't open."];
  if (/downloaded|fetch|network|load failed/i.test(message))
    return ["error", "The 3D file couldn't be downloaded."];
  return ["error", "This 3D file couldn't be opened."];
}
