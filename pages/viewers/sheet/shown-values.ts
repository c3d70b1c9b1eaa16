interface ShownNumber {
  /** As it is written: 12 for "12%". */
  readonly value: number;
  readonly percent: boolean;
}

const currency = "[$€£¥₹₩₽]";
const number = new RegExp(
  `^(\\()?([-−+])?(?:${currency} ?)?([-−])?(\\d{1,3}(?:,\\d{3})+|\\d+)(\\.\\d+)?(E[-+]\\d+)?(?: ?${currency})?( ?%)?(\\))?$`,
);
const time = "\\d{1,2}:\\d{2}(?::\\d{2})?";
const dateOrTime = new RegExp(
  `^(?:\\d{4}-\\d{2}-\\d{2}(?:[ T]${time})?|\\d{1,2}[/.]\\d{1,2}[/.]\\d{2,4}|${time}(?: ?[AP]M)?)$`,
  "i",
);

/** The number that a cell's text stands for, if it reads as one. */
export function parseNumber(text: string): ShownNumber | undefined {
  const found = number.exec(text.trim());
  if (!found) return undefined;
  const [, open, sign, minus, digits = "", fraction = "", exponent = "", percent, close] = found;
  // Codes such as 007 aren't amounts.
  if (Boolean(open) !== Boolean(close) || /^0\d+$/.test(digits)) return undefined;
  const value = Number(digits.replaceAll(",", "") + fraction + exponent);
  const isNegative = open || minus || (sign && sign !== "+");
  return { value: isNegative ? -value : value, percent: percent !== undefined };
}

/** Whether a cell is aligned the way numbers are. */
export function looksNumeric(text: string): boolean {
  // A quick way out for most cells, since this runs for each one that scrolls by.
  if (!/\d/.test(text)) return false;
  return parseNumber(text) !== undefined || dateOrTime.test(text.trim());
}
