/** How an ask ended, in the order in which such ends are told. */
export const closedAskVerbs: Readonly<Record<string, string>> = {
  answered: "Answered",
  answered_by_agent: "Answered",
  skipped: "Skipped",
  approved: "Allowed",
  denied: "Denied",
  expired: "Expired",
  withdrawn: "Withdrawn",
};
