import type { OwnFacts } from "~/src/shared/engine-messages.ts";
import { eventId, report } from "~/src/shared/report.ts";
import { boolean, defined, number, oneOf, recordOf, shaped } from "~/src/shared/unknown-values.ts";

/** An envelope as the reporting client holds it before sending: its header, then items of header and payload. */
type Envelope = readonly [header: object, items: readonly (readonly [header: object, payload: unknown])[]];

/**
 * Leaves in an envelope only error events, their attachments and rebuilt sessions. It changes the envelope in
 * place, since the client sends that very object. `rebuilt` tells the events that were rebuilt before: the
 * client reports failures of its own without asking first.
 */
export function cleanEnvelope(
  envelope: Envelope,
  own: OwnFacts,
  rebuilt: { readonly has: (event: object) => boolean },
): void {
  const [header, items] = envelope as [Record<string, unknown>, [Record<string, unknown>, unknown][]];
  // Pages write this part of the header themselves, with any text in it.
  delete header["trace"];
  const isKnown = items.every(([{ type }, event]) => type !== "event" || rebuilt.has(event as object));
  const kept = items.flatMap(([itemHeader, payload]): typeof items => {
    switch (itemHeader["type"]) {
      case "event": {
        const event = isKnown ? recordOf(payload) : report(payload, own);
        // After `beforeSend`, the client adds its own settings here, which nobody needs.
        const { name, version } = recordOf(event["sdk"]);
        return [[itemHeader, { ...event, sdk: { name, version } }]];
      }
      case "attachment":
        return isKnown ? [[itemHeader, payload]] : [];
      case "session": {
        const session = sessionReport(payload, own);
        return session ? [[itemHeader, session]] : [];
      }
      default:
        return [];
    }
  });
  items.splice(0, items.length, ...kept);
}

const time = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?Z$/;

/** How one run of this very release ended, without who ran it. */
function sessionReport(payload: unknown, own: OwnFacts): object | undefined {
  const session = recordOf(payload);
  const { release, environment } = recordOf(session["attrs"]);
  const sid = shaped(eventId, session["sid"]);
  const status = oneOf(["ok", "exited", "crashed", "abnormal"], session["status"]);
  if (release !== own.release || environment !== own.environment || !sid || !status) return undefined;
  return defined({
    sid,
    init: boolean(session["init"]),
    started: shaped(time, session["started"]),
    timestamp: shaped(time, session["timestamp"]),
    status,
    errors: number(session["errors"]),
    duration: number(session["duration"]),
    seq: number(session["seq"]),
    attrs: { release, environment },
  });
}
