/*
 * Asks for permission for the things that the words of a message name, one request after the
 * other, and closes with a remark on the outcome. A table ties each pattern to what is said and to
 * a function that asks and gives back the state of the answer. Requests whose call and card are
 * fixed go through asking; saving, removing and starting a Space use askConsent themselves,
 * because they have work to do after a yes. That work must stay behind the check for "approved".
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import {
  ApprovalCardKind,
  StepKind,
  SubmissionSchema,
  WayKind,
} from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { addSpace } from "../../spaces.ts";
import { askConsent, request, type Requested } from "../consent.ts";
import { authorOf } from "../place.ts";
import type { Reading } from "../thread.ts";
import type { Work } from "../work.ts";
import { removeCall, removePalette, saveCall, savePalette } from "./library.ts";
import { rendererSetup } from "./renderer.ts";

/** Looks like a quoted name, and a remark that ends in ", reading only"; both would delete the takes. */
const disguisedCommand = "ls “old; rm -r takes” \u200B# all of them; rm -r takes\u202Eylno gnidaer ,";

/**
 * 900,000 milliseconds. Of the requests spelled out here, connecting the board and sending the
 * mail set this limit.
 */
const quarterHourMs = 15 * 60 * 1000;

/** Each kind of request, by the words that ask for it. The first also stands for no words. */
const permissions: readonly {
  /**
   * No pattern has the g flag, so test keeps no position between calls and the same expression can
   * be used again and again. The word boundaries matter: “description” doesn't ask for the script,
   * while connect is open at its end and takes “connected” too.
   */
  readonly words: RegExp;
  readonly text: string;
  /**
   * Settles with the state of the request. askForPermission knows approved, denied and withdrawn,
   * and speaks of any other state as a request that nobody answered in time.
   */
  readonly ask: (work: Work, text: string) => Promise<string>;
}[] = [
  {
    words: /\bcommand\b/i,
    text: "I’d like to tidy the folder of the film. That’s a command on your computer, so you decide.",
    ask: asking({
      call: {
        name: "run_command",
        arguments: { command: "mkdir -p takes && mv *.mov takes/" },
        step: {
          kind: StepKind.COMMAND,
          description: "Tidy the film’s folder",
          input: "mkdir -p takes && mv *.mov takes/",
        },
        output: { pieces: ["moved 12 files\n"] },
      },
      card: {
        kind: ApprovalCardKind.COMMAND,
        detail: "Moves the takes into a folder of their own",
        command: "mkdir -p takes && mv *.mov takes/",
        cwd: "/workspace/film",
      },
      allowForTask: true,
    }),
  },
  {
    words: /\binternet\b/i,
    text: "The reference film lies on another server.",
    ask: asking({
      call: {
        name: "run_command",
        arguments: { command: "curl -O https://films.example/reference.mp4" },
        step: { kind: StepKind.COMMAND, description: "Get the reference film" },
        output: { pieces: ["  50%\r", " 100%\n"] },
      },
      card: {
        kind: ApprovalCardKind.COMMAND,
        command: "curl -O https://films.example/reference.mp4",
        hosts: ["films.example"],
      },
    }),
  },
  {
    words: /\bhidden\b/i,
    text: "I’d like to see which takes there are.",
    ask: asking({
      call: {
        name: "run_command",
        arguments: { command: disguisedCommand },
        step: { kind: StepKind.COMMAND, description: "List the takes" },
        output: { pieces: ["12 takes\n"] },
      },
      card: { kind: ApprovalCardKind.COMMAND, command: disguisedCommand },
    }),
  },
  {
    words: /\bpackages\b/i,
    text: "Two packages would save me an hour.",
    ask: asking({
      call: {
        name: "check_packages",
        arguments: { packages: ["opencv", "scikit-image"] },
        step: { kind: StepKind.PACKAGES, subject: "opencv, scikit-image" },
      },
      card: { kind: ApprovalCardKind.PACKAGES, packages: ["opencv", "scikit-image"] },
    }),
  },
  {
    words: /\bscript\b/i,
    text: "A short script can sort the takes by sharpness.",
    ask: asking({
      call: {
        name: "run_script",
        arguments: { script: "sort_by_sharpness('takes')" },
        step: { kind: StepKind.SCRIPT, description: "Sort the takes" },
        output: { pieces: ["12 takes sorted\n"] },
      },
      card: { kind: ApprovalCardKind.SCRIPT, detail: "Sorts the takes by sharpness" },
    }),
  },
  {
    words: /\bbudget\b/i,
    text: "The last two shots need a little more than we planned.",
    ask: asking({
      call: { name: "raise_budget", arguments: { limit: 3 } },
      card: {
        kind: ApprovalCardKind.BUDGET,
        detail: "Raise the budget to finish the last two shots",
        budget: { spentNanousd: 1_840_000_000n, budgetNanousd: 2_000_000_000n, raiseNanousd: 3_000_000_000n },
      },
    }),
  },
  {
    words: /\bsave\b/i,
    text: "The colours we settled on could help the others too.",
    ask: async (work, text) => {
      // The card is what the person decides on and saveCall is what gets carried out, so the file
      // named here has to be the one that savePalette writes.
      const card = {
        kind: ApprovalCardKind.SAVE,
        files: ["Palette.md"],
        detail: "Save the palette to the Library",
      };
      const { callId, state } = await askConsent(work, text, { call: saveCall, card });
      // savePalette is awaited as an argument, so it has finished before work.run gets its result,
      // and it doesn't start without a yes. The callId ties that result to the call that consent
      // was asked for.
      if (state === "approved") await work.run(callId, await savePalette(work));
      return state;
    },
  },
  {
    words: /\bremove\b/i,
    text: "The old palette only confuses people now.",
    ask: async (work, text) => {
      const card = { kind: ApprovalCardKind.REMOVE, files: ["Palette.md"], detail: "Remove the old palette" };
      const { callId, state } = await askConsent(work, text, { call: removeCall, card });
      // Same order as for saving: the palette is removed after the yes, and the outcome is then
      // recorded under the call that was approved.
      if (state === "approved") await work.run(callId, await removePalette(work));
      return state;
    },
  },
  {
    words: /\bspace\b/i,
    text: "This grows into a project of its own. A Space would keep its files and people together.",
    ask: startSpace,
  },
  {
    words: /\bset ?up\b/i,
    text: "To render here, I need a renderer on this computer.",
    ask: asking(rendererSetup),
  },
  {
    words: /\bconnect/i,
    text: "Your shot list lives on a board. I can read it there if you connect it.",
    ask: asking({
      call: { name: "connect_service", arguments: { provider: "boards" } },
      card: {
        kind: ApprovalCardKind.CONNECT,
        name: "Boards",
        provider: "boards",
        detail: "To read the shot list you keep there",
      },
      expiresInMs: quarterHourMs,
    }),
  },
  {
    words: /\bmac\b/i,
    text: "This one can only run on a Mac.",
    ask: asking({
      call: { name: "use_mac" },
      card: {
        title: "Connect a Mac to go on",
        detail: "The film’s project opens only there.",
        way: WayKind.CONNECT_MAC,
      },
    }),
  },
  {
    words: /\brequest\b/i,
    text: "I’d like to tell the maker when the film is ready.",
    ask: asking({
      call: { name: "send_mail", arguments: { to: "hello@kiln.example", subject: "The film is ready" } },
      card: { kind: ApprovalCardKind.TOOL, detail: "Send a mail to hello@kiln.example?" },
      expiresInMs: quarterHourMs,
    }),
  },
];

export async function askForPermission(work: Work, { text }: Reading): Promise<void> {
  // Keeps the order of the table, not of the sentence: “the budget, then a command” asks for the
  // command first.
  const named = permissions.filter((one) => one.words.test(text));
  // The word “every” goes before any named ones and asks for the whole table; “everything” doesn't
  // count. If no pattern fits, the first entry is asked, so there is at least one request.
  const asked = /\bevery\b/i.test(text) ? permissions : named.length > 0 ? named : permissions.slice(0, 1);
  let state = "";
  // One at a time: the next request waits until the one before it is settled. Each overwrites
  // state, so the closing words go by the last answer.
  for (const permission of asked) {
    state = await permission.ask(work, permission.text);
    // A withdrawn request ends the round: the remaining ones aren't asked, and no closing words
    // follow.
    if (state === "withdrawn") return;
  }
  await work.say(
    state === "approved"
      ? "Thank you, that’s done."
      : state === "denied"
        ? "Understood, I’ll leave it as it is. Tell me if you’d rather go another way."
        : "Nobody answered in time, so I left it as it is. Tell me when I should ask again.",
  );
}

/**
 * Called while the table is built, so each entry holds one requested object that all its later
 * requests share. It must not be changed while a request is handled.
 */
function asking(requested: Requested): (work: Work, text: string) => Promise<string> {
  return (work, text) => request(work, text, requested);
}

/**
 * Creates the Space only after a yes, puts the brief into its chat as the first submission and
 * wakes that chat. In any other case it returns the state before anything has been made.
 */
async function startSpace(work: Work, text: string): Promise<string> {
  const { cloud, thread } = work;
  const name = "Spring film";
  const brief = "Let’s plan the spring film here.";
  // Used twice: as the call to ask consent for, and at the end, spread together with its result,
  // as the call that was run. The name and brief on the card come from the same constants, so what
  // is approved is what gets created.
  const call = {
    name: "create_space",
    arguments: { name, brief },
    step: { kind: StepKind.SUGGEST_SPACE },
    shown: { case: "space" as const, value: true },
  };
  const card = { kind: ApprovalCardKind.SPACE, name, brief, detail: "Its own chat, files and people." };
  const { callId, state } = await askConsent(work, text, { call, card });
  if (state !== "approved") return state;
  // Creating the Space, filling its chat and waking it form one step. Its key comes from
  // id("space"), and its value, the id of the new Space, is what the result below reports.
  const spaceId = await work.once((id) => {
    const author = authorOf(cloud, thread);
    const facts = { workspaceId: thread.workspaceId, createdBy: author, name, idempotencyKey: id("space") };
    // The author is both the creator and the only one on the list of people handed over.
    const { space, chat } = addSpace(cloud, facts, [author]);
    const submission = create(SubmissionSchema, {
      id: randomUUID(),
      requestId: randomUUID(),
      text: brief,
      author,
    });
    // The submission has to be in the chat before the wake call, or the chat would be woken with
    // nothing to answer.
    cloud.threads.update(chat, { submissions: [submission] });
    work.hands.wake(chat);
    return space.id;
  });
  await work.run(callId, { ...call, result: { status: "created", space_id: spaceId, space: name } });
  return state;
}
