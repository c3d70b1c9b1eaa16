import { renderHook } from "@testing-library/react";
import { expect, test } from "vitest";
import { getAudioContext, soundThemeIds } from "~/pages/base/sound-setting.ts";
import { localKeys } from "~/pages/base/storage-keys.ts";
import { soundThemes } from "./sound-presets.ts";
import {
  expandSoundGrains,
  makeRoomImpulse,
  playUiSound,
  scheduleMoment,
  scheduleSoundEvent,
  usePlaySoundOnCue,
} from "./sound.ts";
import type { SoundMoment } from "./sounds/events.ts";

const rate = 44_100;
const moments = Object.keys(soundThemes.air.moments) as readonly SoundMoment[];

/** How many events a moment is written with, preset by preset. */
const eventCounts = {
  air: [2, 6, 9, 5, 21, 8, 8, 6, 4, 33],
  keys: [8, 8, 17, 4, 24, 16, 16, 16, 9, 40],
  glass: [2, 6, 9, 5, 21, 8, 8, 6, 4, 33],
  wood: [2, 6, 9, 5, 21, 8, 8, 4, 3, 33],
};

test("every recipe has all its events", () => {
  for (const id of soundThemeIds) {
    const recipes = soundThemes[id].moments;
    expect(moments.map((moment) => recipes[moment].events.length)).toEqual(eventCounts[id]);
  }
});

const plays = soundThemeIds.flatMap((id) => moments.map((moment) => [id, moment] as const));
test.each(plays)("%s %s can be heard, ends, and leaves nothing behind", async (id, moment) => {
  const preset = soundThemes[id];
  const context = new OfflineAudioContext(2, 4 * rate, rate);
  const nodes = watchNodes(context);
  const play = scheduleMoment(context, preset, moment, 0);
  const over = play.seconds + preset.room + 0.1;
  const rendered = await context.startRendering();

  expect(loudest(rendered, 0, play.seconds)).toBeGreaterThan(0.005);
  expect(loudest(rendered, 0, play.seconds)).toBeLessThan(1);
  expect(loudest(rendered, over, 4)).toBeLessThan(0.0005);
  expect(over).toBeLessThan(2.9);

  await expect.poll(nodes.playing).toBe(0);
  play.disconnect();
  expect(nodes.heard()).toEqual(["ConvolverNode"]);
});

test("a tone above what the rate can carry is played at half the rate", async () => {
  const context = new OfflineAudioContext(1, rate / 10, rate);
  const frequencies: number[] = [];
  const create = context.createOscillator.bind(context);
  context.createOscillator = () => {
    const tone = create();
    const set = tone.frequency.setValueAtTime.bind(tone.frequency);
    tone.frequency.setValueAtTime = (value, time) => {
      frequencies.push(value);
      return set(value, time);
    };
    return tone;
  };
  const tone = { type: "sine", t: 0, a: 0.01, d: 0.01, amp: 0.1 } as const;
  scheduleSoundEvent(context, context.destination, { ...tone, f: 23_493 }, 0, 1, 1);
  scheduleSoundEvent(context, context.destination, { ...tone, f: 440 }, 0, 1.003, 1);
  expect(frequencies).toEqual([22_050, 440 * 1.003]);
  expect(scheduleSoundEvent(context, context.destination, { ...tone, f: 1, amp: 0 }, 0, 1, 1)).toBe(0);
});

test("grains fall inside their window, and none are none", () => {
  const grains = soundThemes.glass.moments.result.events[0]!;
  const drawn = expandSoundGrains(grains);
  expect(drawn).toHaveLength(18);
  for (const { t, pan } of drawn) {
    expect(t).toBeGreaterThanOrEqual(0);
    expect(t).toBeLessThanOrEqual(0.16);
    expect(Math.abs(pan!)).toBeLessThanOrEqual(0.7);
  }
  expect(grains.type === "grains" && expandSoundGrains({ ...grains, count: 0 })).toEqual([]);
});

test("a room is silent at first and has the same energy on both sides", () => {
  const impulse = makeRoomImpulse(new OfflineAudioContext(2, 1, rate), 0.22);
  for (const channel of [0, 1]) {
    const samples = impulse.getChannelData(channel);
    expect(samples.slice(0, Math.floor(0.012 * rate)).every((sample) => sample === 0)).toBe(true);
    expect(samples.reduce((sum, sample) => sum + sample * sample, 0)).toBeCloseTo(1, 4);
  }
});

test("a cue sounds when it changes while it is listened to, and never with sounds off", () => {
  // The first sound opens the page's audio, which tells that one was played.
  const hasPlayed = () => getAudioContext(false) !== undefined;
  window.localStorage.setItem(localKeys.sounds, "off");
  playUiSound("result");
  expect(hasPlayed()).toBe(false);
  window.localStorage.setItem(localKeys.sounds, "wood");

  const initialProps: { readonly cue: string | undefined; readonly enabled: boolean } = {
    cue: "asked",
    enabled: false,
  };
  const { rerender } = renderHook(({ cue, enabled }) => usePlaySoundOnCue("needs-you", cue, enabled), {
    initialProps,
  });
  rerender({ cue: "again", enabled: true });
  rerender({ cue: "again", enabled: true });
  rerender({ cue: undefined, enabled: true });
  expect(hasPlayed()).toBe(false);
  rerender({ cue: "again", enabled: true });
  expect(hasPlayed()).toBe(true);
});

function loudest(buffer: AudioBuffer, from: number, to: number): number {
  const samples = buffer.getChannelData(0).subarray(from * rate, to * rate);
  return samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0);
}

/** Counts the sources that have not ended, and names the nodes that can still reach the output. */
function watchNodes(context: OfflineAudioContext) {
  const outputs = new Map<AudioNode, Set<AudioNode>>();
  let playing = 0;
  const watch = (node: AudioNode) => {
    const connect = node.connect.bind(node) as (to: AudioNode) => AudioNode;
    const disconnect = node.disconnect.bind<() => void>(node);
    const targets = new Set<AudioNode>();
    outputs.set(node, targets);
    Object.assign(node, {
      connect: (to: AudioNode) => {
        targets.add(to);
        return connect(to);
      },
      disconnect: () => {
        targets.clear();
        disconnect();
      },
    });
    if (node instanceof AudioScheduledSourceNode) {
      playing += 1;
      node.addEventListener("ended", () => (playing -= 1));
    }
    return node;
  };
  for (const name of [
    "createGain",
    "createStereoPanner",
    "createOscillator",
    "createBufferSource",
    "createBiquadFilter",
    "createConvolver",
  ] as const) {
    const create = context[name].bind(context);
    Object.assign(context, { [name]: () => watch(create()) });
  }
  const isHeard = (node: AudioNode): boolean =>
    node === context.destination || [...(outputs.get(node) ?? [])].some(isHeard);
  return {
    playing: () => playing,
    heard: () => [...outputs.keys()].filter(isHeard).map((node) => node.constructor.name),
  };
}
