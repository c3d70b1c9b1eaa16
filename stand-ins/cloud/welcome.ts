/*
 * Turns the notes of a person's interview into bot files and into the agent's greeting in a main
 * chat. The files are written on every call, but the chat is made only if the person has none in
 * this workspace, so a repeated call adds no second greeting.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { TurnSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { ownChat } from "./agent/access.ts";
import { addBotFiles } from "./bot-files.ts";
import type { Cloud } from "./cloud.ts";
import type { PersonRecord, WorkspaceRecord } from "./records.ts";

/** What the bot learned in the interview is kept where people can read and change it, and opens the first chat. */
export function welcome(
  cloud: Cloud,
  person: PersonRecord,
  workspace: WorkspaceRecord,
  personality: string | undefined,
): void {
  const notes = cloud.state.interviews[person.id]?.notes ?? [];
  const memories = notes.map(({ label, value }) => `${label}: ${value}`);
  addBotFiles(cloud, workspace, person.id, { personality, memories });
  if (ownChat(cloud, workspace.id, person.id)) return;
  const chat = cloud.threads.add({ workspaceId: workspace.id, personId: person.id }, { main: true });
  // The greeting is put in directly, without a run of the agent, so its turn is created as already
  // completed.
  const turn = create(TurnSchema, { id: randomUUID(), state: "terminal", outcome: "completed" });
  const text = firstWords(person.name.split(" ")[0]!, workspace.agentName, notes);
  cloud.threads.append(chat, { case: "message", value: { messageId: randomUUID(), role: "agent", text } });
  cloud.threads.updateSession(chat, { turn });
}

function firstWords(
  name: string,
  botName: string,
  notes: readonly { readonly step: string; readonly value: string }[],
): string {
  // Gives the first note of a step, or undefined if that step has none.
  const valueOf = (step: string) => notes.find((one) => one.step === step)?.value;
  // Only the last comma becomes "and": "Posters, Logos, Flyers" turns into "posters, logos and
  // flyers". Without a note on work, the sentence about it is left out.
  const work = valueOf("work")
    ?.toLowerCase()
    .replace(/, ([^,]*)$/, " and $1");
  // An empty name leaves no gap: "Hello, Zumo here."
  const hello = `Hello${name ? ` ${name}` : ""}, ${botName} here. `;
  const known = work ? `You make ${work}, so that is where I’d begin. ` : "";
  return `${hello}${known}Tell me about something you’re working on, or ask me for three posters to see how I work.`;
}
