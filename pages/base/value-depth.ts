/** Whoever reads a message takes 100 levels in all, and each of a value's makes two. */
const mostLevels = 32;

/** Whether a JSON value is nested too deep to go along with a message. */
export function isTooDeep(value: unknown, levels = mostLevels): boolean {
  if (typeof value !== "object" || value === null) return false;
  return levels === 0 || Object.values(value).some((inner) => isTooDeep(inner, levels - 1));
}
