/**
 * How long tests wait for what must come. They go on as soon as it is there, so a busy machine makes them slower;
 * only what never comes fails.
 */
export const patienceMs = 60_000;

/** How long a test with all its waits may take. */
export const testTimeoutMs = 180_000;
