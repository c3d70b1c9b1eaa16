import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { PresentedUiSchema, StepKind } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { placeOf, saveFile } from "./place.ts";
import type { Work } from "./work.ts";

/** A page of the agent's own making. */
export interface UiPage {
  readonly path: string;
  readonly title: string;
  readonly html: string;
}

/** Saves a page among the chat's files; gives the revision that holds it. */
export function savePage(work: Work, { path, title, html }: UiPage): string {
  return saveFile(work, path, Buffer.from(html), `Make ${title}`).revisionId;
}

/** Puts a page before the person. One that isn't saved yet is saved then. */
export async function presentPage(work: Work, page: UiPage, savedAs?: string): Promise<void> {
  const { cloud, thread } = work;
  const { path, title } = page;
  await work.act("", [{ name: "show_page", step: { kind: StepKind.SHOW, subject: title, path } }]);
  await work.once(() => {
    const shown = create(PresentedUiSchema, {
      sessionId: thread.id,
      turnId: thread.view.session.turn?.id,
      path,
      title,
      revisionId: savedAs ?? savePage(work, page),
      repositoryId: placeOf(cloud, thread).id,
      presentedAt: timestampFromMs(cloud.now()),
    });
    cloud.threads.update(thread, { presentedUis: [...thread.view.presentedUis, shown] });
    return true;
  });
}

/** Types a page with a shell command, which the person can watch, looks it over, and puts it before them. */
export async function buildPage(work: Work, text: string, page: UiPage): Promise<void> {
  const { cloud, thread } = work;
  const { path, title, html } = page;
  const tell = (building: string, buildingTitle: string) =>
    work.once(() => {
      cloud.threads.updateTurn(thread, { building, buildingTitle });
      return true;
    });
  await tell(path, title);
  const command = `cat > ${path} <<'PAGE'\n${html.trimEnd()}\nPAGE`;
  const step = { kind: StepKind.COMMAND, description: `Write ${title}`, input: command };
  await work.act(text, [{ name: "run_command", arguments: { command }, step, output: { pieces: [] } }]);
  const revisionId = await work.once(() => savePage(work, page));
  const look = `zumo-ui check ${path}`;
  const lookStep = { kind: StepKind.COMMAND, description: `Look over ${title}`, input: look };
  const output = { pieces: ["no problems\n"], everyMs: 1_500 };
  await work.act("", [{ name: "run_command", arguments: { command: look }, step: lookStep, output }]);
  await presentPage(work, page, revisionId);
  await tell("", "");
}
