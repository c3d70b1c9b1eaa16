import type { CSSProperties } from "react";

/** Built once: every digit is a window on the same column. */
const digits = Array.from({ length: 10 }, (_, digit) => (
  <span key={digit} className="block h-[1lh]">
    {digit}
  </span>
));

/** A price or a count whose digits roll when it changes. */
export function RollingNumber({ value }: { readonly value: string }) {
  const characters = Array.from(value);
  return (
    <span className="inline-flex tabular-nums">
      {/* What is read aloud, and what one copies. */}
      <span className="sr-only">{value}</span>
      {characters.map((character, index) => {
        // Counted from the right, the ones stay the ones when the number gets longer.
        const place = characters.length - index;
        return /\d/.test(character) ? (
          <span key={place} aria-hidden className="h-[1lh] overflow-clip select-none">
            <span
              className="block translate-y-(--roll) transition-[translate] duration-slow"
              style={
                {
                  "--roll": `${Number(character) * -10}%`,
                  transitionDelay: `${index * 40}ms`,
                } as CSSProperties
              }
            >
              {digits}
            </span>
          </span>
        ) : (
          <span key={`${place}${character}`} aria-hidden className="whitespace-pre select-none">
            {character}
          </span>
        );
      })}
    </span>
  );
}
