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

export async function saveBlob(name: string, blob: Blob): Promise<void> {
  const bytes = new Uint8Array(await blob.arrayBuffer());
  let text = "";
  for (const byte of bytes) text += String.fromCharCode(byte);
  await window.save(name, btoa(text));
}
