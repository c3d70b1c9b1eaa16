/*
 * Maps the names of states to functions that build a scene in which something waits for the
 * person's decision, such as a command, a priced run or a larger budget. Most of them go through
 * taskAsks, which puts the approvals on a task below a short chat; the others put theirs on the
 * main chat itself. For priced runs, paid derives the price, the steps and the counts from one
 * list of files. No turn state is set here, because the thread builder in scene.ts marks a turn as
 * waiting as soon as it gets an approval.
 */
import {
  ApprovalCardKind as Kind,
  StepKind,
  WayKind,
  WorkFileKind,
  type WorkFileSchema,
  WorkState,
  WorkStepKind,
  WorkStepState,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { agent, person } from "~/pages/threads/log/sample-log.ts";
import { approvals as cards } from "../approvals.ts";
import { chatThread, chatWithTasks, type Init, type MakeScene, type ThreadInit } from "../scene.ts";
import { step } from "./steps.ts";

/**
 * Read off the thread's own init type, so it follows that type when it changes. The list is
 * optional there, so undefined has to be taken away before an element can be picked.
 */
type Approval = NonNullable<ThreadInit["approvals"]>[number];
type File = Init<typeof WorkFileSchema>;

/**
 * Amounts are written in credits here, while the messages carry nanousd.
 */
const nanousdPerCredit = 1_000_000;

/**
 * Shared by three states: alone on a task, in the main chat, and as the first of several. A change
 * shows in all of them.
 */
const command: Approval = {
  allowForTask: true,
  card: {
    kind: Kind.COMMAND,
    detail: "Moves the takes into a folder of their own",
    command: "mkdir -p takes && mv *.mov takes/",
    cwd: "/workspace/film",
    computer: "MacBook Pro",
  },
};
/**
 * Counts what the command above has moved, in the same working directory, so it belongs after it.
 * It leaves out allowForTask, so the state with several commands has cards with and without it.
 */
const countTakes: Approval = {
  card: { kind: Kind.COMMAND, command: "ls takes | wc -l", cwd: "/workspace/film", computer: "MacBook Pro" },
};

/** The agent asks for leave to do something. */
export const approvals: Readonly<Record<string, MakeScene>> = {
  "approval-command": taskAsks(command),
  "approval-main-command": ([id = ""]) => ({
    threads: [
      chatThread(id, {
        lines: [
          person("Tidy up the film’s folder, please."),
          agent("That’s a command on your computer, so you decide.", [
            step("tidy", StepKind.COMMAND, { description: "Tidying the film’s folder" }),
          ]),
        ],
        approvals: [command],
      }),
    ],
  }),
  "approval-commands": taskAsks(command, countTakes, {
    card: { kind: Kind.COMMAND, command: "du -sh takes", cwd: "/workspace/film", computer: "MacBook Pro" },
  }),
  "approval-hosts": taskAsks({
    card: {
      kind: Kind.COMMAND,
      command: "curl -O https://films.example/reference.mp4",
      hosts: ["films.example", "cdn.films.example"],
    },
  }),
  "approval-internet": taskAsks({
    card: { kind: Kind.COMMAND, command: "python find_references.py --everywhere", internet: true },
  }),
  "approval-packages": taskAsks({ card: { kind: Kind.PACKAGES, packages: ["opencv", "scikit-image"] } }),
  "approval-setup": taskAsks(cards.renderer),
  "approval-paid": taskAsks(
    paid("the shop", [picture("The set table"), picture("Two cups"), picture("The glaze, close")]),
  ),
  "task-zm-asking": taskAsks(
    paid(
      "the launch film",
      [
        { ...picture("Opening still") },
        {
          title: "Opening shot",
          kind: WorkFileKind.VIDEO,
          seconds: 6,
          nanousd: credits(1_200),
          modelName: "Kino 3",
        },
        {
          title: "Closing shot",
          kind: WorkFileKind.VIDEO,
          seconds: 5,
          nanousd: credits(1_000),
          modelName: "Kino 3",
        },
      ],
      'still = image("A set table in morning light")\nopening = video(still, "Slow push in", seconds=6)\nclosing = video(still, "Steam rises", seconds=5)\n',
    ),
  ),
  "approval-speech": taskAsks(
    paid("the film", [
      {
        title: "Voice-over",
        kind: WorkFileKind.SPEECH,
        characters: 412n,
        seconds: 26,
        nanousd: credits(62),
        modelName: "Narrator 2",
      },
    ]),
  ),
  "approval-music": taskAsks(
    paid("the film", [
      {
        title: "Morning theme",
        kind: WorkFileKind.MUSIC,
        seconds: 30,
        nanousd: credits(46),
        modelName: "Sonilo",
      },
    ]),
  ),
  "approval-transcribe": taskAsks(
    paid("the subtitles", [
      { title: "Talk with the potter", kind: WorkFileKind.TRANSCRIPT, seconds: 1_840, nanousd: credits(18) },
    ]),
  ),
  "approval-save": taskAsks(cards.library),
  "approval-remove": taskAsks({
    card: { kind: Kind.REMOVE, files: ["Palette.md"], detail: "Remove the old palette" },
  }),
  "approval-tool": taskAsks({
    action: { tool: "create_issue", arguments: { title: "Film the new glaze", team: "Film" } },
    card: { kind: Kind.TOOL, detail: "Add “Film the new glaze” to the board?" },
  }),
  "approval-connect": taskAsks(cards.connect),
  "approval-script": taskAsks({
    action: { tool: "run_script", script: "board.cards.filter(isDone).archive()" },
    card: { kind: Kind.TOOL, detail: "Run a script in Linear that archives the finished cards?" },
  }),
  "space-suggestion": ([id = ""]) => ({
    threads: [
      chatThread(id, {
        lines: [
          person("The spring film is getting big."),
          agent("Then it deserves a place of its own.", [step("space", StepKind.SUGGEST_SPACE)]),
        ],
        approvals: [
          {
            card: {
              kind: Kind.SPACE,
              name: "Spring film",
              detail: "Its own chat, files and people.",
              brief: "Let’s plan the spring film here.",
              members: ["Jonas Lindqvist", "Priya Raman"],
            },
          },
        ],
      }),
    ],
  }),
  "task-budget": taskAsks({
    card: {
      kind: Kind.BUDGET,
      detail: "Raise the budget to finish the last two shots",
      budget: { spentNanousd: credits(1_840), budgetNanousd: credits(2_000), raiseNanousd: credits(3_000) },
    },
  }),
  "task-paused-storage": taskAsks({
    action: { limit: "storage" },
    card: {
      title: "Your organization’s storage is full.",
      detail: "The task is paused. It carries on once there is room for its files.",
      way: WayKind.CHANGE_PLAN,
    },
  }),
};

/**
 * All approvals given go to one task, in the order given: three commands make one task with three
 * cards, which get the ids a0, a1 and a2 unless they bring their own.
 */
function taskAsks(...asked: readonly Approval[]): MakeScene {
  // Needs two ids, the chat's and then the task's. The task has no lines of its own, but its title
  // is written into its log as the brief, and that one line is enough for the thread to get a
  // turn, here one that waits on an approval.
  return (ids) => ({
    threads: chatWithTasks(ids, {
      asked: "Go on with the spring film.",
      said: "I’ll have the next part made.",
      tasks: [{ title: "The next part", approvals: asked }],
    }),
  });
}

/** Asks for a priced run that makes these files. */
function paid(title: string, files: readonly File[], program = ""): Approval {
  // A file without a price counts as nothing; adding undefined to a bigint would throw. The launch
  // film comes to 40 + 1,200 + 1,000 = 2,240 credits, which is 2_240_000_000n.
  const nanousd = files.reduce((sum, file) => sum + (file.nanousd ?? 0n), 0n);
  // Each file gets exactly one step, and the shared index ties them: file-1 points to step-1. That
  // is why both counts are the number of files, and why the prices of the steps add up to the
  // total. In the files the given fields are spread last, so a file could bring its own id or
  // state, but its stepId must then still name one of the steps.
  const work = {
    title,
    state: WorkState.ASKING,
    fileCount: files.length,
    stepCount: files.length,
    price: { nanousd },
    steps: files.map((file, index) => ({
      id: `step-${index}`,
      name: `Make ${file.title}`,
      kind: WorkStepKind.APP,
      state: WorkStepState.PLANNED,
      nanousd: file.nanousd,
      modelName: file.modelName,
    })),
    files: files.map((file, index) => ({
      id: `file-${index}`,
      stepId: `step-${index}`,
      state: WorkStepState.PLANNED,
      ...file,
    })),
    program,
  };
  return { card: { kind: Kind.WORK, title, work } };
}

/**
 * Every picture costs the same 40 credits, so the three for the shop ask for 120 together.
 */
function picture(title: string): File {
  return {
    title,
    kind: WorkFileKind.IMAGE,
    nanousd: credits(40),
    modelName: "Atelier 2",
    resolution: "1500 × 1000",
  };
}

/**
 * Multiplied as a plain number and converted afterwards: 62 becomes 62_000_000n. The product has
 * to be whole, as BigInt throws on a fraction, and stays exact only up to 2^53, about nine billion
 * credits.
 */
function credits(count: number): bigint {
  return BigInt(count * nanousdPerCredit);
}
