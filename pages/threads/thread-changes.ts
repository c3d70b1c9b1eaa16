import {
  type Delta,
  type Entry,
  type Message,
  type View,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { withEntry, withItem, withoutEntries, withoutItem } from "./copies.ts";
import { isTurnActive } from "./model/turns.ts";
import { parsePartialJsonOr } from "./partial-json.ts";
import { emptyThread, type ThreadLiveState, type ToolInputDraft } from "./thread-state.ts";

/** What one stream remembers of the pieces it brought. */
export interface StreamMemory {
  /** The messages that are in the log. */
  readonly logged: ReadonlySet<string>;
  /** Turns that are over: what still arrives of them is late. */
  readonly endedTurns: Set<string>;
  /** In which order messages were first heard of. */
  readonly firstSeen: Map<string, number>;
  /** The last piece of every attempt. */
  readonly lastSeqs: Map<string, bigint>;
}

/** Continues the numbering of the pieces that are there already. */
export function streamMemory(
  { streaming, inputs }: ThreadLiveState,
  logged: ReadonlySet<string>,
): StreamMemory {
  const lastSeqs = new Map<string, bigint>();
  for (const { attempt, seq } of [...streaming.values(), ...inputs.values()])
    if (seq > (lastSeqs.get(attempt) ?? 0n)) lastSeqs.set(attempt, seq);
  return { logged, endedTurns: new Set(), firstSeen: new Map(), lastSeqs };
}

/** Adds what was written since the last time. The cost lies in the pieces, not in the thread. */
export function applyDeltas(
  state: ThreadLiveState,
  deltas: readonly Delta[],
  memory: StreamMemory,
): ThreadLiveState {
  let next = state;
  for (const delta of deltas) {
    if (memory.endedTurns.has(delta.turnId)) continue;
    const { messageId, attempt, seq } = delta;
    if (messageId && !memory.firstSeen.has(messageId)) memory.firstSeen.set(messageId, memory.firstSeen.size);
    if (seq) {
      // After a new connection, the service sends an attempt from its first piece on, which fills the gap.
      if (seq === 1n && next.broken.has(attempt)) {
        next = withoutAttempt(next, attempt);
        memory.lastSeqs.delete(attempt);
      }
      const last = memory.lastSeqs.get(attempt) ?? 0n;
      if (seq <= last) continue;
      if (seq !== last + 1n) next = { ...next, broken: withItem(next.broken, attempt) };
      memory.lastSeqs.set(attempt, seq);
    }
    next = applyDelta(next, delta, memory);
  }
  if (next === state) return state;
  return { ...next, inputs: withValues(next.inputs, state.inputs) };
}

function applyDelta(state: ThreadLiveState, delta: Delta, { logged }: StreamMemory): ThreadLiveState {
  const isUnlogged = delta.messageId !== "" && !logged.has(delta.messageId);
  const next = isUnlogged ? withInput(withText(state, delta), delta) : state;
  if (delta.kind !== "tool") return next;
  const change = delta.activity === "started" ? withItem : withoutItem;
  const running = change(next.running, delta.callId);
  return running === next.running ? next : { ...next, running };
}

function withText(state: ThreadLiveState, delta: Delta): ThreadLiveState {
  if (delta.kind !== "text") return state;
  const { turnId, messageId, attempt, seq } = delta;
  const earlier = state.streaming.get(messageId);
  const text = earlier?.attempt === attempt ? earlier.text + delta.text : delta.text;
  const reply = { turnId, messageId, attempt, seq, text };
  return { ...state, streaming: withEntry(state.streaming, messageId, reply) };
}

/** Drops what an earlier attempt wrote into the message's calls, and adds the piece to its call. */
function withInput(state: ThreadLiveState, delta: Delta): ThreadLiveState {
  const { turnId, messageId, attempt, seq, callId } = delta;
  const lost = state.broken.has(attempt);
  let inputs = withoutEntries(
    state.inputs,
    (draft) => draft.messageId === messageId && draft.attempt !== attempt,
  );
  if (lost)
    for (const draft of inputs.values())
      if (draft.messageId === messageId && !draft.lost)
        inputs = withEntry(inputs, draft.callId, { ...draft, lost });
  const own = inputs.get(callId);
  if (delta.kind === "input" && callId && !own?.lost) {
    const json = lost ? "" : (own?.json ?? "") + delta.text;
    const { value } = own ?? { value: undefined };
    const draft = { turnId, messageId, attempt, seq, callId, json, value, lost, logged: false };
    inputs = withEntry(inputs, callId, { ...draft, kind: delta.inputKind });
  }
  return inputs === state.inputs ? state : { ...state, inputs };
}

function withoutAttempt(state: ThreadLiveState, attempt: string): ThreadLiveState {
  const isOf = (one: { readonly attempt: string }): boolean => one.attempt === attempt;
  return {
    ...state,
    broken: withoutItem(state.broken, attempt),
    streaming: withoutEntries(state.streaming, isOf),
    inputs: withoutEntries(state.inputs, isOf),
  };
}

type Inputs = ThreadLiveState["inputs"];

/** Reads the texts that grew since `before`. */
function withValues(inputs: Inputs, before: Inputs): Inputs {
  let next = inputs;
  for (const draft of inputs.values()) {
    const earlier = before.get(draft.callId);
    if (earlier?.json === draft.json && earlier.attempt === draft.attempt) continue;
    next = withEntry(next, draft.callId, { ...draft, value: parsePartialJsonOr(draft.json, draft.value) });
  }
  return next;
}

/** Lets go of what the log now holds; `memory` must know the new entries already. */
export function applyEntries(
  state: ThreadLiveState,
  entries: readonly Entry[],
  memory: StreamMemory,
): ThreadLiveState {
  const next = entries.reduce((current, entry) => applyEntry(current, entry, memory), state);
  const streaming = withoutEntries(next.streaming, ({ messageId }) => memory.logged.has(messageId));
  return streaming === next.streaming ? next : { ...next, streaming };
}

function applyEntry(
  state: ThreadLiveState,
  { turnId, body }: Entry,
  { firstSeen }: StreamMemory,
): ThreadLiveState {
  if (body.case === "toolResult") {
    const { callId } = body.value;
    const inputs = withoutEntries(state.inputs, (_, id) => id === callId);
    const running = withoutItem(state.running, callId);
    return inputs === state.inputs && running === state.running ? state : { ...state, inputs, running };
  }
  if (body.case !== "message" || state.inputs.size === 0) return state;
  const message = body.value;
  const order = firstSeen.get(message.messageId);
  // A turn's messages are logged in order: an earlier one that isn't in the log by now was given up.
  const isPassedOver = (draft: ToolInputDraft): boolean =>
    order !== undefined &&
    draft.turnId === turnId &&
    !draft.logged &&
    (firstSeen.get(draft.messageId) ?? order) < order;
  return withFinalInputs({ ...state, inputs: withoutEntries(state.inputs, isPassedOver) }, message);
}

/** The drafts of a logged message take its calls' final arguments, until the question itself is there. */
function withFinalInputs(state: ThreadLiveState, message: Message): ThreadLiveState {
  let { inputs, sawInput } = state;
  for (const draft of state.inputs.values()) {
    if (draft.messageId !== message.messageId || draft.logged) continue;
    const { callId } = draft;
    const call = message.toolCalls.find(({ id }) => id === callId);
    if (call && !draft.lost) sawInput = withItem(sawInput, callId);
    if (!call || state.view?.questions.some((question) => question.callId === callId)) {
      inputs = withoutEntries(inputs, (_, id) => id === callId);
      continue;
    }
    const json = call.arguments;
    const value = parsePartialJsonOr(json, draft.value);
    inputs = withEntry(inputs, callId, { ...draft, json, value, lost: false, logged: true });
  }
  return { ...state, inputs, sawInput };
}

/**
 * Once a turn is over, nothing unfinished of it is left. One that waits for the person keeps the question it is
 * writing.
 */
export function applyView(state: ThreadLiveState, view: View, memory: StreamMemory): ThreadLiveState {
  const turn = view.session?.turn;
  if (isTurnActive(turn?.state)) return { ...state, view, inputs: withoutAsked(state.inputs, view) };
  memory.lastSeqs.clear();
  const isEnded = turn?.state !== "waiting";
  if (isEnded && turn) memory.endedTurns.add(turn.id);
  return {
    ...state,
    view,
    streaming: emptyOf(state.streaming, emptyThread.streaming),
    running: emptyOf(state.running, emptyThread.running),
    broken: emptyOf(state.broken, emptyThread.broken),
    inputs: isEnded ? emptyOf(state.inputs, emptyThread.inputs) : withoutAsked(state.inputs, view),
  };
}

function withoutAsked(inputs: Inputs, { questions }: View): Inputs {
  return questions.length
    ? withoutEntries(inputs, (_, id) => questions.some(({ callId }) => callId === id))
    : inputs;
}

function emptyOf<Kept extends { readonly size: number }>(kept: Kept, empty: Kept): Kept {
  return kept.size ? empty : kept;
}
