import { attachMediaSource } from "~/pages/ui/media/media-source.ts";

/** Draws single frames of a video. */
export interface FrameSource {
  /** For what is pointed at: a newer wish replaces the one before. */
  readonly hover: (seconds: number, canvas: HTMLCanvasElement) => void;
  /** For what stays: every wish is met, and the picture is kept. */
  readonly still: (seconds: number, canvas: HTMLCanvasElement) => void;
  readonly release: () => void;
  /** The width of its frames by their height, where no video tells. */
  readonly aspect?: number;
}

interface Job {
  readonly seconds: number;
  readonly draw: () => void;
}

const sameTime = 0.01;

/** Takes the frames from a second copy of the video that nobody sees, one seek after the other. */
export function createHoverFrames(url: string): FrameSource {
  const video = document.createElement("video");
  Object.assign(video, { muted: true, playsInline: true, preload: "metadata" });
  const stills = new Map<number, ImageBitmap>();
  const queue: Job[] = [];
  let hovered: Job | undefined;
  let isBusy = true;
  let isReleased = false;

  function goOn(): void {
    while (!isBusy) {
      const job = hovered ?? queue.shift();
      if (!job) return;
      if (job === hovered) hovered = undefined;
      if (video.readyState >= video.HAVE_CURRENT_DATA && Math.abs(video.currentTime - job.seconds) < sameTime)
        job.draw();
      else seek(job);
    }
  }

  function seek(job: Job): void {
    isBusy = true;
    const onSeeked = (): void => {
      isBusy = false;
      job.draw();
      goOn();
    };
    video.addEventListener("seeked", onSeeked, { once: true });
    video.currentTime = job.seconds;
  }

  async function keep(seconds: number, { width, height }: HTMLCanvasElement): Promise<void> {
    const scale = Math.min(1, width / video.videoWidth, height / video.videoHeight);
    const picture = await createImageBitmap(video, {
      resizeWidth: Math.max(1, Math.round(video.videoWidth * scale)),
      resizeHeight: Math.max(1, Math.round(video.videoHeight * scale)),
      resizeQuality: "high",
    });
    if (isReleased || stills.has(seconds)) picture.close();
    else stills.set(seconds, picture);
  }

  video.addEventListener(
    "loadedmetadata",
    () => {
      isBusy = false;
      goOn();
    },
    { once: true },
  );
  const detach = attachMediaSource(video, url);
  return {
    hover(seconds, canvas) {
      hovered = { seconds, draw: () => drawFitted(canvas, video, video.videoWidth, video.videoHeight) };
      goOn();
    },
    still(seconds, canvas) {
      const kept = stills.get(seconds);
      if (kept) {
        drawFitted(canvas, kept, kept.width, kept.height);
        return;
      }
      const draw = (): void => {
        drawFitted(canvas, video, video.videoWidth, video.videoHeight);
        // If it can't be kept, the video seeks there again the next time.
        keep(seconds, canvas).catch(() => undefined);
      };
      queue.push({ seconds, draw });
      goOn();
    },
    release() {
      isReleased = true;
      hovered = undefined;
      queue.length = 0;
      detach();
      for (const picture of stills.values()) picture.close();
      stills.clear();
    },
  };
}

/** Draws a picture, or the part of it that begins at `left` and `top`, as large as it fits. */
export function drawFitted(
  canvas: HTMLCanvasElement,
  picture: CanvasImageSource,
  width: number,
  height: number,
  left = 0,
  top = 0,
): void {
  const drawing = canvas.getContext("2d");
  const scale = Math.min(canvas.width / width, canvas.height / height);
  if (!drawing || !Number.isFinite(scale)) return;
  drawing.clearRect(0, 0, canvas.width, canvas.height);
  const [shownWidth, shownHeight] = [width * scale, height * scale];
  const [x, y] = [(canvas.width - shownWidth) / 2, (canvas.height - shownHeight) / 2];
  drawing.drawImage(picture, left, top, width, height, x, y, shownWidth, shownHeight);
}
