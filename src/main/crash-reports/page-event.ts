import { recordOf } from "~/src/shared/unknown-values.ts";

/** Whether an envelope from a page holds one error of its script code, and nothing else. */
export function pageEvent(envelope: unknown): boolean {
  if (typeof envelope !== "string") return false;
  const [header, itemHeader, payload, ...rest] = envelope.split("\n");
  if (payload === undefined || rest.some((line) => line !== "")) return false;
  try {
    const event: unknown = JSON.parse(payload);
    if (typeof JSON.parse(header!) !== "object" || typeof event !== "object" || event === null) return false;
    const { platform = "javascript", exception } = recordOf(event);
    const { values } = recordOf(exception);
    return (
      platform === "javascript" &&
      recordOf(JSON.parse(itemHeader!))["type"] === "event" &&
      Array.isArray(values) &&
      values.length > 0 &&
      values.every((value) => typeof recordOf(value)["type"] === "string")
    );
  } catch {
    return false;
  }
}
