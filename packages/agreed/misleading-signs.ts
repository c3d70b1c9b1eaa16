import { signsAmong, unseenInCode } from "./hidden-signs.ts";

/** Signs that look like one by which a shell parts a command, or holds its words together. */
const lookAlikes = [
  // ' and ": typographic quotes, accents without a letter, primes, and apostrophes of other scripts.
  String.raw`\p{Quotation_Mark}\p{Sk}\u0149\u02B9-\u02FF\u0315\u0374\u055A-\u055D\u05F3\u05F4\u07F4\u07F5\u1CD3`,
  String.raw`\u2032-\u2037\u2057\u275B-\u2760\u3003\uA78B\uA78C\u{16F51}\u{16F52}\u{1F676}-\u{1F678}`,
  // #
  String.raw`\u22D5\u2317\u266F\u29E3-\u29E5\u2A68\u2A69\uFE5F\uFF03`,
  // ;
  String.raw`\u037E\u061B\u1364\u204F\u2E35\uA6F6\uFE14\uFE54\uFF1B`,
  // |
  String.raw`\u00A6\u01C0\u01C1\u05C0\u0964\u0965\u2016\u2223\u2225\u23AA\u23B8\u23B9\u23D0\u23FD\u2502\u2503`,
  String.raw`\u2551\u2758-\u275A\u2980\u2AFC\u2AFE\u2AFF\uFE31-\uFE33\uFF5C\uFFE8`,
  // &
  String.raw`\u06FD\u214B\uA778\uFE60\uFF06\u{1F670}-\u{1F675}`,
].join("");

const letter = String.raw`[\p{Lu}\p{Ll}\p{Lo}\p{M}]`;
const apostropheInWord = String.raw`(?<=${letter})[\u2019\u02BC]${letter}`;

/** What people read otherwise in a command than the computer does: signs that are hidden, or look like others. */
export const misleadingSigns = signsAmong(
  [
    `[${unseenInCode}]`,
    String.raw`(?![\p{ASCII}\p{Emoji_Modifier}]|${apostropheInWord})[${lookAlikes}]`,
    // An accent that has no letter to stand on.
    String.raw`(?<![^\W_]|\P{ASCII})\p{M}`,
    // Letters that look like quotes, where they stand alone.
    String.raw`(?<!\P{ASCII})[\u05D9\u05F2\u144A\u16CC](?!\P{ASCII})`,
  ].join("|"),
);
