import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { dateFormat } from "~/pages/base/date-format.ts";
import { timestampMs } from "~/pages/threads/model/timestamps.ts";
import { AskFact } from "../sheet/ask-card.tsx";

const shortTime = dateFormat({ timeStyle: "short" });

/** Until when a request can be allowed. */
export function ExpiryFact({ expiresAt }: { readonly expiresAt: Timestamp | undefined }) {
  return expiresAt && <AskFact>Expires {shortTime(timestampMs(expiresAt))}</AskFact>;
}
