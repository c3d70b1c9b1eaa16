import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { expect, test } from "vitest";
import {
  PresentedFileSchema,
  QuestionSchema,
  StepKind,
  TurnSchema,
  WorkState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, call, type Line, logOf, outcome, result } from "../log/sample-log.ts";
import { stepDetailChips } from "./step-detail-chips.ts";
import { buildWorkItems } from "./work-items.ts";

type FileInit = Omit<MessageInitShape<typeof PresentedFileSchema>, "$typeName">;

function shown(path: string, more: FileInit = {}) {
  return create(PresentedFileSchema, { turnId: "t", path, ...more });
}

function made(id: string, kind: StepKind, path: string): readonly Line[] {
  return [agent("", [call(id, kind, { step: { kind, path } })]), result(id)];
}

function run(id: string, ...paths: readonly string[]): Line {
  const files = paths.map((path) => ({ id: path, path }));
  return agent("", [call(id, StepKind.UNSPECIFIED, { shown: { case: "work", value: { id, files } } })]);
}

function ended(id: string, state: WorkState): Line {
  return { body: { case: "work", value: { id, state } } };
}

function finish(...paths: readonly string[]): readonly Line[] {
  const outputs = paths.map((path) => ({ path, title: `The ${path}` }));
  return [
    agent("", [call("end", StepKind.UNSPECIFIED, { shown: { case: "finish", value: {} } })]),
    result("end", JSON.stringify({ summary: "", outputs })),
  ];
}

test("what a step or a run has shown is listed once, and the rest as the task names it at its end", () => {
  const log = logOf(
    ...made("cup", StepKind.SHOW, "workspace/cup.png"),
    run("w", "/vase.png"),
    ...finish("/cup.png", "vase.png", "bowl.glb", "notes.md"),
    outcome("completed"),
  );
  const items = buildWorkItems(log, undefined, [
    shown("/vase.png", { workId: "w", modelName: "Atelier", costNanousd: 40_000_000n }),
  ]);
  expect(items.map(({ key, title }) => [key, title])).toEqual([
    ["cup", "cup.png"],
    ["w:/vase.png", "vase.png"],
    ["end:/bowl.glb", "The bowl.glb"],
  ]);
  expect(items[1]!.details).toEqual(["Atelier", "40\u00a0credits"]);
});

test("a draft leads as long as nothing else was to be made before it", () => {
  const draft = (id: string) => made(id, StepKind.IMAGE, `${id}.png`);
  const leading = (...lines: readonly Line[]) =>
    buildWorkItems(logOf(...lines), undefined)
      .filter(({ leads }) => leads)
      .map(({ key }) => key);
  expect(leading(...draft("before"), run("w", "cup.png"), ...draft("after"))).toEqual(["before"]);
  // A run that failed is no longer in the way.
  expect(leading(run("w", "cup.png"), ended("w", WorkState.FAILED), ...draft("after"))).toEqual(["after"]);
  const page = call("p", StepKind.PAGE, { step: { kind: StepKind.PAGE, path: "motion/cup/index.html" } });
  expect(leading(agent("", [page]), ...draft("check"))).toEqual([]);
});

test("a result tells where it is: published, on its way, or replaced", () => {
  const log = logOf(
    ...["a", "b", "c"].flatMap((id) => made(id, StepKind.SHOW, `${id}.mp4`)),
    outcome("completed"),
  );
  const [published, uploading, replaced] = buildWorkItems(log, undefined, [
    shown("a.mp4", { published: true, revisionId: "r1", replaced: true, relation: "new" }),
    shown("b.mp4", { uploading: true, preview: { videoPath: "b-small.mp4", videoRevisionId: "r2" } }),
    shown("c.mp4", { replaced: true }),
  ]);
  // An earlier save stays itself, and tells that there is a newer one.
  expect(published).toMatchObject({ revisionId: "r1", replaced: true, px: { relation: "new" } });
  expect(uploading).toMatchObject({
    publishedAt: 0,
    stand: { video: { path: "/b-small.mp4", revisionId: "r2" } },
  });
  expect(replaced).toMatchObject({ replaced: true, publishedAt: 7000 });
});

test("what a turn shows last has no place in the order until the turn is over", () => {
  const log = logOf(...made("a", StepKind.SHOW, "a.png"), ...made("b", StepKind.SHOW, "b.png"));
  const presented = [shown("b.png"), shown("a.png")];
  const orderIn = (state: string) =>
    buildWorkItems(log, create(TurnSchema, { id: "t", state, presented })).map((item) => item.presentedAt);
  expect(orderIn("running")).toEqual([undefined, undefined]);
  expect(orderIn("terminal")).toEqual([2, 1]);
});

test("sounds that a question offers go by the answers they stand for", () => {
  const asking = call("q", StepKind.UNSPECIFIED, { shown: { case: "question", value: true } });
  const question = create(QuestionSchema, {
    callId: "q",
    createdAt: timestampFromMs(0),
    options: ["Bright", "Dark"],
    optionAudio: ["", "/dark.wav"],
  });
  expect(buildWorkItems(logOf(agent("", [asking])), undefined, [], [question])).toMatchObject([
    { key: "q:/dark.wav", title: "Dark", asked: true, publishedAt: 1000 },
  ]);
});

test.each([
  ["Frame rate", "24", "24 fps"],
  ["samples", "128", "128 samples"],
  ["duration", "12.5s", "12.5\u00a0s"],
  ["seed", "42", undefined],
  ["style", " watercolor ", "watercolor"],
])("of the detail %s %s, people read %s", (name, text, chip) => {
  expect(stepDetailChips([{ name, text }])[0]).toBe(chip);
});
