import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import { boolean, defined, eventId, fields, number, oneOf, shaped } from "~/src/shared/report.ts";

/** An envelope as the reporting client holds it before sending: its header, then items of header and payload. */
type Envelope = readonly [header: object, items: readonly (readonly [header: object, payload: unknown])[]];

/**
 * Leaves in an envelope only error events, their attachments and rebuilt sessions. It changes the envelope in
 * place, since the client sends that very object.
 */
export function cleanEnvelope(envelope: Envelope, own: OwnFacts): void {
  const [header, items] = envelope as [Record<string, unknown>, [Record<string, unknown>, unknown][]];
  // A page's envelope may have brought any text along here.
  delete header["trace"];
  for (let index = items.length - 1; index >= 0; index -= 1) {
    const item = items[index]!;
    const { type } = item[0];
    const session = type === "session" ? sessionReport(item[1], own) : undefined;
    if (session) item[1] = session;
    else if (type !== "event" && type !== "attachment") items.splice(index, 1);
  }
}

const time = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/;

/** How one run of this very release ended, without who ran it. */
function sessionReport(payload: unknown, own: OwnFacts): object | undefined {
  const session = fields(payload);
  const { release, environment } = fields(session["attrs"]);
  const sid = shaped(eventId)(session["sid"]);
  const status = oneOf(["ok", "exited", "crashed", "abnormal"])(session["status"]);
  if (release !== own.release || environment !== own.environment || !sid || !status) return undefined;
  return defined({
    sid,
    init: boolean(session["init"]),
    started: shaped(time)(session["started"]),
    timestamp: shaped(time)(session["timestamp"]),
    status,
    errors: number(session["errors"]),
    duration: number(session["duration"]),
    seq: number(session["seq"]),
    attrs: { release, environment },
  });
}
