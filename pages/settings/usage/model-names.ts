const names: Readonly<Record<string, string>> = {
  "kling-o3-edit": "Kling O3 edit",
  "luma-modify": "Luma Modify",
  "h3-max": "H3 Max",
  "h3-max-reference": "H3 Max reference",
  "nano-banana-pro": "Nano Banana Pro",
  "fal-ai/nano-banana-pro": "Nano Banana Pro",
  "nano-banana-pro-edit": "Nano Banana Pro edit",
  "fal-ai/nano-banana-pro/edit": "Nano Banana Pro edit",
  cutout: "Brindlex cutout",
  "brindlex/cutout": "Brindlex cutout",
  "elevenlabs-tts": "ElevenLabs Multilingual v2",
  "fal-ai/elevenlabs/tts/multilingual-v2": "ElevenLabs Multilingual v2",
  "elevenlabs-scribe": "ElevenLabs Scribe v2",
  "fal-ai/elevenlabs/speech-to-text/scribe-v2": "ElevenLabs Scribe v2",
  sonilo: "Sonilo",
  "sonilo/v1.1/text-to-music": "Sonilo",
  "elevenlabs-music": "ElevenLabs Music",
  "fal-ai/elevenlabs/music": "ElevenLabs Music",
  "lyria-3": "Lyria 3",
  "fal-ai/lyria3": "Lyria 3",
  "lyria-3-pro": "Lyria 3 Pro",
  "fal-ai/lyria3/pro": "Lyria 3 Pro",
};

/** What an outside model is called; one that isn't known keeps its id. */
export function modelDisplayName(model: string): string {
  return Object.hasOwn(names, model) ? names[model]! : model;
}
