import { afterEach, expect, test, vi } from "vitest";
import { dateFormat } from "./date-format.ts";

afterEach(() => vi.unstubAllEnvs());

test("times follow a computer that travels", () => {
  const format = dateFormat({ timeStyle: "short", hourCycle: "h23" }, "en");
  const noon = Date.UTC(2027, 0, 1, 12);
  vi.stubEnv("TZ", "Europe/Berlin");
  expect(format(noon)).toBe("13:00");
  vi.stubEnv("TZ", "America/New_York");
  expect(format(noon)).toBe("07:00");
});
