/** The centred column of pages that are read and filled in from top to bottom. */
export const pageColumnClass = "mx-auto w-full max-w-4xl px-(--gutter-page) pt-14 pb-20 drawer:pt-8";
