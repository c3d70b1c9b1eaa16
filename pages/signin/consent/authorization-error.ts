import { errorMessage, resourceExhaustedRetryAfter } from "~/pages/api/errors.ts";
import { formatMinutesFromNow } from "~/pages/ui/format.ts";

export function authorizationErrorText(error: unknown): string {
  const seconds = resourceExhaustedRetryAfter(error);
  return seconds ? `Too many attempts. Try again ${formatMinutesFromNow(seconds)}.` : errorMessage(error);
}
