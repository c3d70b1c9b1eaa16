type DownloadListener = (fileName: string, count: number) => void;

let listener: DownloadListener = () => undefined;

/** Told of every finished save; a later listener takes the place of the last. */
export function setDownloadListener(next: DownloadListener): void {
  listener = next;
}

export function tellDownload(fileName: string, count: number): void {
  listener(fileName, count);
}
