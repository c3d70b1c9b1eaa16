/**
 * Puts every part that didn't change since `before` into the new value, which must be nobody else's yet,
 * and gives `before` itself when nothing did: what depends on a part is then drawn only when it changed.
 */
export function shareUnchanged<Value>(before: Value | undefined, next: Value): Value;
export function shareUnchanged(before: unknown, next: unknown): unknown {
  if (Object.is(before, next) || !isObject(before) || !isObject(next)) return next;
  if (Array.isArray(before) !== Array.isArray(next)) return next;
  const keys = Object.keys(next);
  let isSame = Object.keys(before).length === keys.length;
  for (const key of keys) {
    const shared = shareUnchanged(before[key], next[key]);
    next[key] = shared;
    isSame &&= key in before && Object.is(shared, before[key]);
  }
  return isSame ? before : next;
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !ArrayBuffer.isView(value);
}
