const dayMs = 86_400_000;
// Spelled out, as the chat's first view needs them and would wait for a formatter.
const weekdays = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];
const months = [
  "January",
  "February",
  "March",
  "April",
  "May",
  "June",
  "July",
  "August",
  "September",
  "October",
  "November",
  "December",
];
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
  const label = `${weekdays[day.getDay()]} ${number}${ordinals[ordinalRules.select(number)] ?? "th"}`;
  if (ago < 7) return label;
  const year = day.getFullYear();
  return `${label} ${months[day.getMonth()]}${year === now.getFullYear() ? "" : ` ${year}`}`;
}

function midnightOf(date: string): Date {
  const day = new Date(date);
  day.setHours(0, 0, 0, 0);
  return day;
}
