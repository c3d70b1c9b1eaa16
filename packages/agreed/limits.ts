// What the service takes and gives at most. The app keeps to it, so that nobody is refused after pressing.

/** Pictures that are asked for in one call. */
export const picturesAtOnce = 200;

/** Items on one page of a list. */
export const listedAtOnce = 1000;

/** Letters in the name of a person, an organization, a Space, a computer or an API key. */
export const longestName = 100;

export const longestSpacePurpose = 280;

/** Letters in an organization's part of an address. */
export const longestHandle = 48;

export const longestFileNameBytes = 255;

/** Rows and columns of a sheet that can be looked at. */
export const mostSheetRows = 5000;
export const mostSheetColumns = 256;

/** No cell of any spreadsheet lies beyond. */
export const largestSheet = { rows: 1_048_576, columns: 16_384 };

/** A larger document has no preview. */
export const largestPreviewedBytes = 64 * 1024 * 1024;
