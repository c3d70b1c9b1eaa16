import { noise, pitch, preset, sine, type Note, type SoundMoment, type SoundPreset } from "./events.ts";

const note: Note = (name, level, decay, t) => {
  const f = pitch(name);
  return [
    sine({ t, f, a: 0.004, d: decay, amp: level }),
    sine({ t, f, a: 0.003, d: 0.3 * decay, amp: 0.4 * level }),
    sine({ t, f: 2 * f, a: 0.002, d: 0.35 * decay, amp: 0.26 * level }),
    sine({ t, f: 3 * f, a: 0.002, d: 0.18 * decay, amp: 0.06 * level }),
    sine({ t, f: 4 * f, a: 0.0015, d: 0.1 * decay, amp: 0.025 * level }),
    sine({ t, f: 6 * f, a: 0.0008, d: 0.012, amp: 0.05 * level }),
    noise("lp", { t, q: 0.7, f: 720, a: 0.001, d: 0.007, amp: 1.5 * level }),
    noise("bp", { t, q: 1.5, f: 4200, a: 0.0005, d: 0.002, amp: 0.35 * level }),
  ];
};
const swish = { t: 0, q: 1.3, glide: 0.09, a: 0.03, d: 0.06, amp: 0.05 };
const drone = (low: string, high: string) => [
  sine({ t: 0, f: pitch(low), a: 0.28, d: 0.75, amp: 0.035 }),
  sine({ t: 0, f: pitch(high), a: 0.28, d: 0.5, amp: 0.00875 }),
];
const sendOf = (moment: SoundMoment) => (moment === "result" || moment === "signature" ? 0.24 : 0.12);

export const softKeys: SoundPreset = preset("Soft keys", 0.25, sendOf, {
  tap: note("D5", 0.05, 0.09, 0),
  select: note("F#5", 0.045, 0.05, 0),
  send: [
    noise("bp", { ...swish, f: 600, to: 1500 }),
    ...note("A4", 0.07, 0.12, 0.02),
    ...note("D5", 0.0595, 0.108, 0.042),
  ],
  working: [...drone("D4", "D5"), ...drone("A4", "A5")],
  result: [
    ...note("D4", 0.1, 0.55, 0),
    ...note("A4", 0.085, 0.495, 0.022),
    ...note("E5", 0.07225, 0.4455, 0.044),
  ],
  saved: [...note("D5", 0.08, 0.3, 0), ...note("A4", 0.068, 0.27, 0.022)],
  "needs-you": [...note("E4", 0.045, 0.25, 0), ...note("A4", 0.05, 0.5, 0.17)],
  error: [...note("E3", 0.075, 0.16, 0), ...note("G4", 0.04, 0.13, 0)],
  remove: [noise("bp", { ...swish, f: 1500, to: 550 }), ...note("A3", 0.06, 0.1, 0.04)],
  signature: [
    ...note("D3", 0.11, 0.9, 0),
    ...note("A3", 0.0935, 0.81, 0.04),
    ...note("E4", 0.079475, 0.729, 0.08),
    ...note("A4", 0.067554, 0.6561, 0.12),
    ...note("D5", 0.057421, 0.59049, 0.16),
  ],
});
