import { type Page, send } from "../page.ts";

/** Takes the pages' trace spans, which nobody evaluates on this machine. */
export const tracePages: Page = async ({ method, url, body }, response) => {
  if (method !== "POST" || url.pathname !== "/telemetry/traces") return false;
  await body();
  return send(response, 200, "application/json", "{}");
};
