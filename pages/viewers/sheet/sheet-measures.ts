export const rowHeightPx = 24;
/** Of the row of column letters. */
export const headerHeightPx = 24;
/** Of the column of row numbers. */
export const headerWidthPx = 48;
export const narrowestColumnPx = 40;

/** The look of cell texts, which column widths are measured in, too. */
export const sheetTextClass = "text-xs tabular-nums";
