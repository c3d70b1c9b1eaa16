/** How long the app waits, before it ends or goes elsewhere, for what somebody has just said or pressed to arrive. */
export const longestFarewellMs = 3000;
