/**
 * Types for the plain JavaScript browser search; undefined means none was found.
 */
export declare function findChromium(): string | undefined;
export declare function findHeadlessChromium(): string | undefined;
