const dayMs = 86_400_000;
const ordinals: Readonly<Record<string, string>> = { one: "st", two: "nd", few: "rd" };
const ordinalRules = new Intl.PluralRules("en", { type: "ordinal" });

/** Names a day as people do when they speak of it today. Both are date strings. */
export function dayLabelText(date: string, today = new Date().toDateString()): string {
  const day = midnightOf(date);
  const now = midnightOf(today);
  const ago = Math.round((now.getTime() - day.getTime()) / dayMs);
  if (ago <= 0) return "Today";
  if (ago === 1) return "Yesterday";
  const number = day.getDate();
  const weekday = day.toLocaleDateString("en", { weekday: "long" });
  const label = `${weekday} ${number}${ordinals[ordinalRules.select(number)] ?? "th"}`;
  if (ago < 7) return label;
  const month = day.toLocaleDateString("en", { month: "long" });
  const year = day.getFullYear();
  return `${label} ${month}${year === now.getFullYear() ? "" : ` ${year}`}`;
}

function midnightOf(date: string): Date {
  const day = new Date(date);
  day.setHours(0, 0, 0, 0);
  return day;
}
