/*
 * Gives the gallery what a chat can hold besides the scripted question cards: memory changes,
 * presented pages, a saved file, a shot list and questions still being written. Some entries draw
 * straight from the constants here. Others read the query cache, which fillSamples has to fill
 * before they are drawn. Both sides meet through the same workspace and session ids, so a change
 * to either id has to reach the props and the cache keys alike.
 */
import { create } from "@bufbuild/protobuf";
import { timestampNow } from "@bufbuild/protobuf/wkt";
import type { QueryClient } from "@tanstack/react-query";
import { ListMemoryChangesResponseSchema } from "~/packages/api/gen/zumo/context/v1/memory_pb.ts";
import {
  InputKind,
  PresentedFileSchema,
  PresentedUiSchema,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { PresentedPageCard } from "~/pages/agent-pages/panel/presented-page-card.tsx";
import { DraftedQuestionCard } from "~/pages/agent-work/asks/questions/drafted-question-card.tsx";
import { QuestionCard } from "~/pages/agent-work/asks/questions/question-card.tsx";
import { FileOutput } from "~/pages/agent-work/outcomes/file-output.tsx";
import { queryKeys } from "~/pages/api/query-keys.ts";
import { useColorScheme } from "~/pages/base/theme.ts";
import { MemoryChangeContext, MemoryChangeLine } from "~/pages/conversation/rows/memory-change-line.tsx";
import { parseSequencePlan } from "~/pages/results/sequence-plan.ts";
import { writeLive } from "~/pages/threads/live-value.ts";
import { draftedQuestionFrom } from "~/pages/threads/log/question-arguments.ts";
import { emptyThread, liveStateValue } from "~/pages/threads/thread-state.ts";
import { countOf } from "~/pages/ui/format.ts";
import { questions } from "../simulator/questions.ts";
import { sampleFileAddress } from "../simulator/sample-addresses.ts";
import { stateSessionIds } from "../simulator/state-session-ids.ts";
import { cardsWorkspaceId, type ChatCardEntry } from "./gallery.tsx";

/**
 * Takes the second id of the list and skips the first. If the list is missing or shorter, the id
 * is an empty string and the module still loads.
 */
const [, sessionId = ""] = stateSessionIds["task-question"] ?? [];
/**
 * One moment for all samples, taken when the module loads.
 */
const now = timestampNow();

/**
 * The optional keys are tested with "in", so being there is what counts: forgot: false would still
 * show a change as forgotten. Leave a key out when it does not apply.
 */
const memories = [
  { callId: "m-mine", name: "draft-ratio", description: "Drafts are square first." },
  { callId: "m-space", name: "no-music", description: "Films go without music.", owner: "Spring launch" },
  { callId: "m-forgot", name: "grade", description: "Pictures are graded warm.", forgot: true },
  { callId: "m-undone", name: "film", description: "Films get grain.", undoneAt: now },
  { callId: "m-restored", name: "music-bed", description: "Music stays under the voice.", undoneAt: now },
  { callId: "m-changed", name: "end-slate", description: "Films end with the logo.", changedSince: true },
] as const;

/**
 * The session, the turn and the time are the same for both pages; path, title and revision come
 * from the list.
 */
const pages = [
  { path: "apps/shot-picker/index.html", title: "Shot picker", revisionId: "chat-cards-shot-picker" },
  { path: "motion/launch-teaser/index.html", title: "Launch teaser", revisionId: "chat-cards-teaser" },
].map((page) => create(PresentedUiSchema, { ...page, sessionId, turnId: "cards", presentedAt: now }));

/**
 * Used as the key among the stored files and as the path of the output, which have to agree for
 * the file to be found.
 */
const planPath = "/scenes/train-fight/sequence.json";
/**
 * Short rows are turned into the shape that the parser reads. The index counts from 0 while ids
 * and numbers count from 1, so the second shot is s2, number 2, and starts at 5 s; three shots of
 * 5 s fill 15 s. If the parser gave nothing, the shot list would fail when it is drawn.
 */
const plan = parseSequencePlan({
  title: "Train fight",
  shots: [
    [
      "The carriage",
      "Two figures face each other between the seats.",
      "slow push in",
      35,
      "morning-table.webp",
    ],
    ["The first blow", "A case flies past the lens.", "handheld", 24, "two-cups.webp"],
    ["The roof", "They climb out, and the city rushes by.", "crane up", 50, "cup-close.webp"],
  ].map(([title, action, move, lens, thumbnail], index) => ({
    id: `s${index + 1}`,
    index: index + 1,
    title,
    action,
    camera: { move, lens_mm: lens },
    start_s: index * 5,
    duration_s: 5,
    thumbnail,
  })),
})!;

/**
 * The question in the shape of the tool's arguments. Labels and sketches are two parallel lists,
 * joined by their position.
 */
const sketched = {
  question: questions.sketches.text,
  options: questions.sketches.options.map((label, index) => ({
    label,
    sketch: questions.sketches.optionSketches[index],
  })),
};

/** What the agent's tool sends for options that cost something: their prices come later. */
const paid = {
  question: questions.paid.text,
  options: questions.paid.options.map((label, index) => ({
    label,
    detail: questions.paid.optionDetails[index],
    ...(questions.paid.optionPrices[index] && { generate: { model: "sonilo", duration: 16 } }),
  })),
};

/** The rest of what a chat may hold. */
export const chatCardSamples: readonly ChatCardEntry[] = [
  {
    name: "Changes of the agent's memory",
    file: "conversation/rows/memory-change-line · MemoryChangeLine",
    when: "Remembered, forgotten, undone, and changed since.",
    // The undone time and the later change are not passed in here. They are in the cached list
    // that fillSamples writes, where the same callId stands for the same change.
    render: () => (
      <MemoryChangeContext value={{ workspaceId: cardsWorkspaceId, sessionId }}>
        {memories.map((memory) => (
          <MemoryChangeLine
            key={memory.callId}
            callId={memory.callId}
            change={{
              name: memory.name,
              description: memory.description,
              forgot: "forgot" in memory,
              updated: memory.callId === "m-restored",
              owner: "owner" in memory ? memory.owner : "",
            }}
          />
        ))}
      </MemoryChangeContext>
    ),
  },
  {
    name: "Presented pages",
    file: "agent-pages/panel/presented-page-card · PresentedPageCard",
    when: "A page and a motion piece that the agent made.",
    // The card gets the whole list along with one path. The render function returns an array, so
    // each card needs its path as a key.
    render: () =>
      pages.map(({ path }) => (
        <PresentedPageCard
          key={path}
          workspaceId={cardsWorkspaceId}
          sessionId={sessionId}
          path={path}
          presented={pages}
        />
      )),
  },
  {
    name: "A presented file",
    file: "agent-work/outcomes/file-output · FileOutput",
    when: "The plan of a sequence, as its task saved it.",
    // The map holds a stored file under the very path that the output names, so the place and the
    // output speak of the same plan.
    render: () => (
      <FileOutput
        place={{
          workspaceId: cardsWorkspaceId,
          taskId: sessionId,
          stored: new Map([
            [planPath, create(PresentedFileSchema, { path: planPath, revisionId: "crate", published: true })],
          ]),
          endedAt: 0,
          onOpenResult: undefined,
        }}
        output={{ path: planPath, title: "" }}
        onOpen={() => undefined}
      />
    ),
  },
  {
    name: "Shot list",
    file: "results/sequence-plan · parseSequencePlan",
    when: "What a sequence's plan says of its shots.",
    // The number of a shot comes from the plan and already starts at 1, so nothing is added to it
    // here. The thumbnail is a sample's name until sampleFileAddress turns it into an address.
    render: () => (
      <ol className="grid gap-3">
        {plan.shots.map(({ id, index, title, action, camera, duration, thumbnail }) => (
          <li key={id} className="flex items-center gap-3">
            <img src={sampleFileAddress(thumbnail)} alt="" className="h-14 w-24 rounded-lg object-cover" />
            <div className="min-w-0">
              <p className="text-row-title">
                {index}. {title}
              </p>
              <p className="text-sm text-fg-secondary">{action}</p>
              <p className="text-meta">
                {camera} · {countOf(duration, "second")}
              </p>
            </div>
          </li>
        ))}
      </ol>
    ),
  },
  {
    name: "A question that is being written",
    file: "asks/questions/drafted-question-card · DraftedQuestionCard",
    when: "The agent has written its words and two of its options.",
    // No question is passed in: the card finds the draft in the live state that fillSamples writes
    // for this session.
    render: () => <DraftedQuestionCard workspaceId={cardsWorkspaceId} sessionId={sessionId} />,
  },
  {
    name: "Paid options as the agent sends them",
    file: "asks/questions/question-card · QuestionCard",
    when: "Nothing is known of their prices yet.",
    // A component of its own because it uses a hook. The page calls render inside its own loop,
    // where a hook would belong to the whole column.
    render: () => <PaidDraft />,
  },
];

function PaidDraft() {
  const scheme = useColorScheme();
  // Goes through the same reading of the tool's arguments as a real draft. In paid, an option
  // without a price has no generate key at all, since spreading a falsy value adds nothing. The id
  // is replaced by one for each scheme, so the two columns keep their unsent answers apart.
  const question = draftedQuestionFrom(paid, true, 0)!;
  return (
    <QuestionCard
      workspaceId={cardsWorkspaceId}
      question={{ ...question, id: `q-paid-draft-${scheme}` }}
      from=""
      onDone={() => undefined}
    />
  );
}

/** Gives the samples what they would ask the service for. */
export function fillSamples(cache: QueryClient): void {
  // What a change is about follows from its owner: m-space has one and becomes "space", the others
  // become "person".
  const changes = memories.map((memory) => ({
    ...memory,
    about: "owner" in memory ? "space" : "person",
  }));
  // The endless updatedAt keeps the list from growing stale, so the cache does not ask for it
  // again when a line is drawn.
  cache.setQueryData(
    queryKeys.memoryChanges(cardsWorkspaceId, sessionId),
    create(ListMemoryChangesResponseSchema, { changes }),
    { updatedAt: Infinity },
  );
  // A question halfway through its writing: the words are there, with the first two of the
  // sketched options. It is neither lost nor logged, so it stands as a draft still under way. seq
  // is a bigint, hence 0n.
  const draft = {
    turnId: "draft",
    messageId: "draft",
    attempt: "1",
    seq: 0n,
    callId: "draft-false",
    kind: InputKind.QUESTION,
    json: "",
    value: { ...sketched, options: sketched.options.slice(0, 2) },
    lost: false,
    logged: false,
  };
  // Starts from an empty thread, so the draft is all that this session has. The map is keyed by
  // the draft's own callId, and the two have to stay equal.
  writeLive(cache, liveStateValue(cardsWorkspaceId, sessionId), {
    ...emptyThread,
    inputs: new Map([[draft.callId, draft]]),
  });
}
