import type { Cloud } from "../cloud.ts";
import { type Faults, parseFaults } from "../faults.ts";
import { type Page, send } from "../page.ts";

/** What the pages under "/dev/" reach into. */
export interface Development {
  readonly faults: () => Faults;
  readonly setFaults: (faults: Faults) => void;
  /** Breaks off the open calls of a method, or of every one for "*". */
  readonly cutStreams: (method: string) => void;
}

/**
 * What only development and tests use:
 * - GET /dev/outbox gives the mails that would have been sent, the newest last.
 * - GET and PUT /dev/faults read and replace the table of faults.
 * - POST /dev/streams takes {"silence": method}, {"speak": method}, {"cut": method} or {"forget": true}.
 */
export function developmentPages(cloud: Cloud, development: Development): Page {
  return async ({ method, url, body }, response) => {
    const json = (value: unknown, status = 200) =>
      send(response, status, "application/json", JSON.stringify(value, undefined, 2));
    const parsed = async () => JSON.parse((await body()).toString()) as unknown;
    try {
      switch (`${method} ${url.pathname}`) {
        case "GET /dev/outbox":
          return json(cloud.state.mails);
        case "GET /dev/faults":
          return json(development.faults());
        case "PUT /dev/faults":
          development.setFaults(parseFaults(await parsed()));
          return json(development.faults());
        case "POST /dev/streams":
          switchStreams(cloud, development, (await parsed()) as StreamSwitch);
          return json({ silent: [...cloud.switches.silent] });
        default:
          return false;
      }
    } catch (error) {
      return json({ error: error instanceof Error ? error.message : String(error) }, 400);
    }
  };
}

interface StreamSwitch {
  readonly silence?: string;
  readonly speak?: string;
  readonly cut?: string;
  readonly forget?: boolean;
}

function switchStreams(cloud: Cloud, development: Development, change: StreamSwitch): void {
  if (change.silence) cloud.switches.silent.add(change.silence);
  if (change.speak === "*") cloud.switches.silent.clear();
  else if (change.speak) cloud.switches.silent.delete(change.speak);
  if (change.forget) cloud.switches.forgetsCursor = true;
  if (change.cut) development.cutStreams(change.cut);
}
