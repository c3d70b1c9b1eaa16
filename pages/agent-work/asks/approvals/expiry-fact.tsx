import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { whenNeeded } from "~/pages/base/when-needed.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { AskFact } from "../sheet/ask-card.tsx";

const shortTime = whenNeeded(() => new Intl.DateTimeFormat(undefined, { timeStyle: "short" }));

/** Until when a request can be allowed. */
export function ExpiryFact({ expiresAt }: { readonly expiresAt: Timestamp | undefined }) {
  return expiresAt && <AskFact>Expires {shortTime().format(timestampMs(expiresAt))}</AskFact>;
}
