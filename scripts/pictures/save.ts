import { BufferTarget, CanvasSource, Mp4OutputFormat, Output, WebMOutputFormat } from "mediabunny";

declare global {
  interface Window {
    /** Writes a file; `scripts/render-pictures.ts` gives it to the page. */
    readonly save: (name: string, base64: string) => Promise<void>;
    /** Draws the files whose names begin with one of these, or all. */
    renderPictures: (names: readonly string[]) => Promise<void>;
  }
}

export async function saveCanvas(name: string, canvas: HTMLCanvasElement, quality = 0.86): Promise<void> {
  const type = name.endsWith(".png") ? "image/png" : "image/webp";
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  await saveBlob(name, blob!);
}

/** Records a canvas that is drawn anew for each frame. A WebM keeps what can be seen through. */
export async function saveFilm(
  name: string,
  canvas: HTMLCanvasElement,
  { seconds, frameRate }: { readonly seconds: number; readonly frameRate: number },
  draw: (share: number) => void,
): Promise<void> {
  const isCutout = name.endsWith(".webm");
  const output = new Output({
    format: isCutout ? new WebMOutputFormat() : new Mp4OutputFormat({ fastStart: "in-memory" }),
    target: new BufferTarget(),
  });
  const source = new CanvasSource(canvas, {
    codec: "vp9",
    bitrate: 350_000,
    keyFrameInterval: seconds,
    alpha: isCutout ? "keep" : "discard",
  });
  output.addVideoTrack(source, { frameRate });
  await output.start();
  const frames = seconds * frameRate;
  for (let frame = 0; frame < frames; frame += 1) {
    draw(frame / frames);
    await source.add(frame / frameRate, 1 / frameRate);
  }
  await output.finalize();
  await saveBlob(name, new Blob([output.target.buffer!]));
}

export async function saveBlob(name: string, blob: Blob): Promise<void> {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let text = "";
  for (const byte of bytes) text += String.fromCharCode(byte);
  await window.save(name, btoa(text));
}
