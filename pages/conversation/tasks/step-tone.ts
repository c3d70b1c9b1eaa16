import { StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";

export type StepTone = "peach" | "sky" | "lilac" | "sage" | "sand";

const tones: Readonly<Partial<Record<StepKind, StepTone>>> = {
  [StepKind.MODEL_CHOICE]: "peach",
  [StepKind.COMMAND]: "sky",
  [StepKind.PACKAGES]: "sky",
  [StepKind.BLENDER]: "sky",
  [StepKind.VIDEO]: "sky",
  [StepKind.SCRIPT]: "sky",
  [StepKind.RENDER]: "sky",
  [StepKind.RUNTIME]: "sky",
  [StepKind.CODING_AGENT]: "sky",
  [StepKind.AWAIT_COMMAND]: "sky",
  [StepKind.READ_OUTPUT]: "sky",
  [StepKind.IMAGE]: "lilac",
  [StepKind.LOOK]: "lilac",
  [StepKind.PAGE]: "lilac",
  [StepKind.SHOW]: "sage",
  [StepKind.SEARCH]: "sage",
  [StepKind.SPACE_FILES]: "sage",
  [StepKind.HISTORY]: "sage",
  [StepKind.COPY]: "sage",
  [StepKind.LIBRARY_SAVE]: "sage",
  [StepKind.LIBRARY_REMOVE]: "sage",
  [StepKind.NOTES]: "sage",
  [StepKind.REMEMBER]: "sage",
  [StepKind.FORGET]: "sage",
};

/** The colour of a step's tool: what spends, what runs, what looks and what reads. */
export function stepTone(kind: StepKind, isWork: boolean): StepTone {
  return isWork ? "peach" : (tones[kind] ?? "sand");
}
