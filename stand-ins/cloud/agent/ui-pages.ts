import { create } from "@bufbuild/protobuf";
import { timestampFromMs } from "@bufbuild/protobuf/wkt";
import { PresentedUiSchema } from "~/packages/api/gen/zumo/session/v1/session_pb.ts";
import { putFile } from "../files/put-file.ts";
import { authorOf, placeOf } from "./place.ts";
import type { Work } from "./work.ts";

/** A page of the agent's own making. */
export type UiPage = { readonly path: string; readonly title: string; readonly html: string };

/** Saves a page among the chat's files; gives the revision that holds it. */
export function savePage({ cloud, thread }: Work, { path, title, html }: UiPage): string {
  const repository = placeOf(cloud, thread);
  const author = { personId: authorOf(cloud, thread), message: `Make ${title}` };
  putFile(cloud, repository, path, Buffer.from(html), author);
  return repository.revisions.at(-1)!.id;
}

/** Saves a page and puts it before the person. */
export function presentPage(work: Work, page: UiPage): void {
  const { cloud, thread } = work;
  const shown = create(PresentedUiSchema, {
    sessionId: thread.id,
    turnId: thread.view.session.turn?.id,
    path: page.path,
    title: page.title,
    revisionId: savePage(work, page),
    presentedAt: timestampFromMs(cloud.now()),
  });
  cloud.threads.update(thread, { presentedUis: [...thread.view.presentedUis, shown] });
}
