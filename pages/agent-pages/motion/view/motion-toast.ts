/** Whatever a piece has to say takes the place of what it said before. */
export const motionToast = { id: "motion" } as const;
