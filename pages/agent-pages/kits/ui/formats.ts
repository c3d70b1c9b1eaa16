/*
 * Turns amounts, times and sizes into the short texts that the kit shows. Amounts come in as
 * dollars; price writes them as credits, money as dollars.
 */
import { countOf, creditsOf } from "~/pages/ui/format.ts";

export type Amount = number | readonly [least: number, most: number];

/**
 * Neither formatter adds a currency sign, so this one can serve for plain numbers too.
 */
const wholeDollars = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });
const exactDollars = new Intl.NumberFormat("en-US", { minimumFractionDigits: 2, maximumFractionDigits: 2 });
const wholeNumber = wholeDollars;

/** Dollars as credits: "1,500 credits", "500 to 1,200 credits", "free". */
export function price(usd?: Amount): string {
  if (typeof usd === "object" && usd !== null) {
    const [least, most] = usd;
    const credits = creditsOf(least);
    // Compared after rounding to credits, so a range whose ends read the same is written as one
    // price.
    if (credits === creditsOf(most)) return price(most);
    return credits === 0 ? `Up to ${price(most)}` : `${wholeNumber.format(credits)} to ${price(most)}`;
  }
  if (!usd) return "free";
  const credits = creditsOf(usd);
  return credits === 0 ? "under 1 credit" : countOf(credits, "credit");
}

export function money(usd: number): string {
  const whole = Math.round(usd);
  // Less than half a cent from a whole dollar drops the cents: 2.999 becomes $3.
  return `$${Math.abs(usd - whole) < 0.005 ? wholeDollars.format(whole) : exactDollars.format(usd)}`;
}

/** "59 s", "2 min 5 s"; an hour is 60 min. */
export function duration(seconds: number): string {
  // Rounded before it is split, so 59.5 becomes "1 min" and never "60 s".
  const whole = Math.round(seconds);
  if (whole < 60) return `${whole} s`;
  const rest = whole % 60;
  return `${Math.floor(whole / 60)} min${rest ? ` ${rest} s` : ""}`;
}

/** A moment on a player's clock: "1:05". */
export function clockTime(seconds?: number): string {
  // An unknown or NaN time reads 0:00. Rounding down keeps 61.9 at 1:01 until the second is over.
  const whole = Math.max(0, Math.floor(seconds || 0));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}

export function minutes(count: Amount): string {
  return `about ${typeof count === "number" ? count : `${count[0]} to ${count[1]}`} min`;
}

export function byteSize(count: number): string {
  return count >= 1_000_000 ? `${(count / 1_000_000).toFixed(1)} MB` : `${Math.round(count / 1000)} KB`;
}
