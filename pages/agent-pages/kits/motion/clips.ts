import { BufferSource, CanvasSink, Input, MATROSKA, MP4, QTFF, WEBM, type WrappedCanvas } from "mediabunny";

export interface Clip {
  readonly canvas: HTMLCanvasElement;
  /** Draws the clip as it is so many seconds after its start. */
  readonly draw: (seconds: number) => Promise<void>;
}

/** A reader that skips further than this begins anew. */
const farSeconds = 1;

/**
 * Puts a canvas in a video's place. Media elements load nothing in a piece, and none would show exactly the frame that
 * belongs to a moment.
 */
export async function openClip(video: HTMLVideoElement, file: ArrayBuffer): Promise<Clip> {
  const input = new Input({ formats: [MP4, QTFF, WEBM, MATROSKA], source: new BufferSource(file) });
  const track = await input.getPrimaryVideoTrack();
  if (!track || !(await track.canDecode())) throw new Error("The clip holds no video that can be shown");
  const frameAt = frameReader(new CanvasSink(track, { poolSize: 3 }));
  const first = await frameAt(0);
  const canvas = document.createElement("canvas");
  for (const { name, value } of video.attributes) if (name !== "src") canvas.setAttribute(name, value);
  canvas.toggleAttribute("data-clip", true);
  canvas.width = first?.canvas.width ?? 0;
  canvas.height = first?.canvas.height ?? 0;
  video.replaceWith(canvas);

  let wanted = 0;
  let drawing: Promise<void> | undefined;
  const draw = async () => {
    for (let drawn: number | undefined; drawn !== wanted;) {
      drawn = wanted;
      const frame = await frameAt(drawn);
      if (frame) canvas.getContext("2d")!.drawImage(frame.canvas, 0, 0);
    }
    drawing = undefined;
  };
  return {
    canvas,
    draw(seconds) {
      wanted = Math.max(0, seconds);
      return (drawing ??= draw());
    },
  };
}

/** Reads on from frame to frame while time runs on, which is much cheaper than to look up each one. */
function frameReader(sink: CanvasSink): (seconds: number) => Promise<WrappedCanvas | undefined> {
  let frames: AsyncGenerator<WrappedCanvas, void> | undefined;
  let current: WrappedCanvas | undefined;
  let next: WrappedCanvas | undefined;
  const read = async () => (await frames!.next()).value ?? undefined;
  return async (seconds) => {
    if (!current || seconds < current.timestamp || seconds > current.timestamp + farSeconds) {
      await frames?.return();
      frames = sink.canvases(seconds);
      current = undefined;
      next = await read();
    }
    while (next && (!current || next.timestamp <= seconds)) {
      current = next;
      next = await read();
    }
    return current;
  };
}
