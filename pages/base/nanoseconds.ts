// The service tells times in nanoseconds since 1970.

const perMs = 1_000_000n;

export function msOf(nanoseconds: bigint): number {
  return Number(nanoseconds / perMs);
}

export function dateOf(nanoseconds: bigint): Date {
  return new Date(msOf(nanoseconds));
}

export function nanosecondsOf(ms: number): bigint {
  return BigInt(ms) * perMs;
}
