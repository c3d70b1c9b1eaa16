/** A notice in two lengths: for wide screens and for narrow ones. */
export interface DualText {
  readonly long: string;
  readonly short: string;
}
