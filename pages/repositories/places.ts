/** Where files are kept: the person's own, a Space's, or what the whole organization shares. */
export interface FinderPlace {
  /** "mine", "library" or the id of a Space. */
  readonly id: string;
  readonly name: string;
  readonly repositoryId: string;
}

export const libraryId = "library";
export const mineId = "mine";
