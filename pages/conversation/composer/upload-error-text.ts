import { isConnectionLost } from "~/pages/api/errors.ts";
import { errorText, isQuotaExhausted } from "~/pages/repositories/errors.ts";
import type { DualText } from "./dual-text.ts";

export function uploadErrorText(error: unknown): DualText {
  const long = errorText(error);
  if (isQuotaExhausted(error)) return { long, short: "Storage is full" };
  return { long, short: isConnectionLost(error) ? "Connection lost" : "Couldn’t upload" };
}
