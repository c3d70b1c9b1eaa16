interface DictationFormat {
  readonly mimeType: string;
  /** As the service calls it. */
  readonly name: string;
}

const formats: readonly DictationFormat[] = [
  { mimeType: "audio/webm;codecs=opus", name: "webm" },
  { mimeType: "audio/ogg;codecs=opus", name: "ogg" },
  { mimeType: "audio/mp4", name: "m4a" },
];
const bitsPerSecond = 32_000;

/** What this computer can record; nothing where people can't dictate. */
export const dictationFormat =
  typeof MediaRecorder === "undefined" || !navigator.mediaDevices
    ? undefined
    : formats.find(({ mimeType }) => MediaRecorder.isTypeSupported(mimeType));

/** A recording that has ended. */
export interface Recording {
  /** In Base64, as the disk takes texts: 3 MB for ten minutes. */
  readonly audio: string;
  readonly format: string;
}

const answerMs = 30_000;

/** How long its words may take. A connection that carries speech less than twice as fast as it was spoken is dead. */
export function longestAnswerMs(audio: Uint8Array): number {
  const spokenMs = (audio.byteLength * 8000) / bitsPerSecond;
  return answerMs + spokenMs / 2;
}

export interface Recorder {
  readonly stop: () => void;
  /** Resolves when the recording ends, by itself or because it was stopped. */
  readonly recorded: Promise<Recording>;
}

/** Records a microphone, and lets go of it at the end. */
export function record(stream: MediaStream, { mimeType, name }: DictationFormat): Recorder {
  const recorder = new MediaRecorder(stream, { mimeType, audioBitsPerSecond: bitsPerSecond });
  const parts: Blob[] = [];
  recorder.addEventListener("dataavailable", ({ data }) => parts.push(data));
  const ended = new Promise<Blob>((resolve) => {
    recorder.addEventListener("stop", () => {
      stopMicrophone(stream);
      resolve(new Blob(parts));
    });
  });
  recorder.start();
  return {
    recorded: ended.then(async (audio) => ({ audio: (await audio.bytes()).toBase64(), format: name })),
    stop: () => {
      if (recorder.state !== "inactive") recorder.stop();
    },
  };
}

export function stopMicrophone(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop();
}
