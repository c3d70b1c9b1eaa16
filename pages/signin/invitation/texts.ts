const dayMs = 86_400_000;

/** Keeps a name's own direction of writing from turning the text around it. */
export function isolate(text: string): string {
  return `\u2068${text}\u2069`;
}

export function invitationLine(inviter: string, isAdmin: boolean, spaces: string): string {
  const to = spaces ? ` to ${isolate(spaces)}` : "";
  const role = isAdmin ? "an admin" : "a member";
  return inviter ? `${isolate(inviter)} invited you${to} as ${role}` : `You were invited${to} as ${role}`;
}

/** Told in calendar days, as a person counts them. */
export function invitationExpiryText(expiresAt: number, now: number): string {
  const days = dayNumber(expiresAt) - dayNumber(now);
  if (days > 1) return `Expires in ${days} days`;
  return days === 1 ? "Expires tomorrow" : "Expires today";
}

function dayNumber(time: number): number {
  const date = new Date(time);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / dayMs;
}
