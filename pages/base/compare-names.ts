/** The order of names in lists: "Take 9" stands before "Take 10". */
export const { compare: compareNames } = new Intl.Collator(undefined, { numeric: true });
