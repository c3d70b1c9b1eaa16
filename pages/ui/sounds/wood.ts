import {
  noise,
  pitch,
  preset,
  sine,
  type Interval,
  type Note,
  type SoundEvent,
  type SoundPreset,
  type Thud,
} from "./events.ts";

const note: Note = (name, level, decay, t) => {
  const f = pitch(name);
  return [
    sine({ t, f, a: 0.005, d: decay, amp: level }),
    sine({ t, f: 4 * f, a: 0.003, d: 0.12 * decay, amp: 0.1 * level }),
    sine({ t, f: 10 * f, a: 0.002, d: 0.04 * decay, amp: 0.03 * level }),
    noise("lp", { t, q: 0.9, f: 320, a: 0.002, d: 0.025, amp: 0.7 * level }),
  ];
};
const thud: Thud = (name, level, t) => [
  sine({ t, f: pitch(name), a: 0.005, d: 0.2, amp: level }),
  noise("lp", { t, q: 0.8, f: 260, a: 0.002, d: 0.035, amp: 0.9 * level }),
];
const click = (burst: number, tone: number) => [
  noise("bp", { t: 0, q: 3, f: 1900, a: 0.0005, d: 0.008, amp: burst }),
  sine({ t: 0, f: 1050, a: 0.001, d: 0.014, amp: tone }),
];
const swish = { t: 0, q: 0.9, glide: 0.12, a: 0.035, d: 0.1 };
const drone = (f: number, beating: number, pan: number) => [
  sine({ t: 0, f, a: 0.16, d: 0.5, amp: 0.03, pan }),
  sine({ t: 0, f: beating, a: 0.18, d: 0.45, amp: 0.015, pan: -pan }),
];
const grains = (start: number, end: number, count: number, amp: Interval): SoundEvent => ({
  type: "grains",
  source: "noise",
  filter: "bp",
  f: [2800, 6000],
  q: [3, 6],
  start,
  end,
  count,
  amp,
  a: 0.001,
  d: [0.004, 0.012],
  pan: 0.6,
});

export const wood: SoundPreset = preset("Wood", 0.22, () => 0.08, {
  tap: click(0.121, 0.055),
  select: [...note("E6", 0.08, 0.10837, 0), ...click(0.055, 0.025)],
  send: [
    ...note("A5", 0.1, 0.13, 0),
    ...note("D6", 0.11, 0.11416, 0.045),
    noise("bp", { ...swish, f: 900, to: 2800, amp: 0.03 }),
  ],
  working: [...drone(587.33, 589.09, -0.2), ...drone(880, 882.64, 0.2), grains(0.05, 0.4, 3, [0.012, 0.027])],
  result: [
    grains(0, 0.16, 11, [0.024, 0.054]),
    ...note("D5", 0.1, 0.5398, 0),
    ...note("A5", 0.1, 0.45, 0.07),
    ...note("E6", 0.11, 0.37514, 0.14),
    ...note("D4", 0.06, 0.73739, 0.14),
    ...note("G#6", 0.035, 0.33809, 0.22),
  ],
  saved: [...note("D6", 0.1, 0.11416, 0), ...note("A5", 0.09, 0.45, 0.06)],
  "needs-you": [...note("E5", 0.05, 0.14804, 0), ...note("A5", 0.055, 0.45, 0.17)],
  error: [...thud("F#4", 0.11, 0), ...thud("D4", 0.12, 0.1)],
  remove: [noise("bp", { ...swish, f: 2800, to: 800, amp: 0.042 }), ...thud("A4", 0.05, 0.05)],
  signature: [
    grains(0, 0.32, 20, [0.024, 0.054]),
    ...note("D4", 0.07, 0.73739, 0),
    ...note("D5", 0.085, 0.5398, 0),
    ...note("A5", 0.085, 0.45, 0.1),
    ...note("E6", 0.09, 0.37514, 0.2),
    ...note("F#6", 0.05, 0.35614, 0.3),
    ...note("A4", 0.05, 0.61472, 0.32),
    ...note("G#6", 0.04, 0.33809, 0.42),
    ...note("D7", 0.025, 0.28927, 0.52),
  ],
});
