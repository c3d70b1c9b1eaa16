import { expect, test } from "vitest";
import {
  creditExamples,
  formatCreditNumber,
  formatCredits,
  formatPlanPrice,
  formatUsd,
  formatUsdPrice,
} from "./money.ts";

test.each([
  [0n, "0 credits", "0"],
  [499n, "<1 credit", "0"],
  [500n, "1 credit", "1"],
  [-1n, "−<1 credit", "0"],
  [-500n, "−<1 credit", "0"],
  [-1500n, "−1 credit", "−1"],
  [-1501n, "−2 credits", "−2"],
  [12_345_678n, "12,346 credits", "12,346"],
])("%d thousandths of a credit read %s, as a number %s", (amount, text, number) => {
  expect(formatCredits(amount)).toBe(text);
  expect(formatCreditNumber(amount)).toBe(number);
});

test("dollar amounts never read as nothing, and whole prices drop their cents", () => {
  expect([4999n, 5000n, -4999n, 0n, 1_234_567_000n].map(formatUsd)).toEqual([
    "<$0.01",
    "$0.01",
    "−<$0.01",
    "$0.00",
    "$1,234.57",
  ]);
  expect([20_000_000n, 19_990_000n].map(formatUsdPrice)).toEqual(["$20", "$19.99"]);
});

test.each([
  [0n, 0, "$20 a month"],
  [1_000_000n, 7, "$1 for the first week, then $20 a month"],
  [1_000_000n, 14, "$1 for the first 14 days, then $20 a month"],
])("a plan with an introduction of %d micro-dollars for %d days", (introPriceMicros, introDays, text) => {
  expect(formatPlanPrice({ priceMicros: 20_000_000n, introPriceMicros, introDays })).toBe(text);
});

test.each([
  [2_000_000n, ["51 images", "or 13 short videos", "or 5 agent tasks"]],
  [429_000_000n, ["11,000 images", "or 2,900 short videos", "or 1,100 agent tasks"]],
  [39_000n, ["1 image", "or 0 short videos", "or 0 agent tasks"]],
])("%d thousandths of a credit buy %j", (amount, texts) => {
  expect(creditExamples(amount)).toEqual(texts);
});
