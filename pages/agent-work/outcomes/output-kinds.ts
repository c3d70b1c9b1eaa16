/** A file that a task says it made. */
export interface TaskOutput {
  readonly path: string;
  readonly title: string;
}

/** The copy of a 3D model that only serves to look at it in a room. */
export function isRoomCopy(path: string, outputs: readonly TaskOutput[]): boolean {
  const model = path.toLowerCase().replace(/\.usdz$/, ".glb");
  return model !== path.toLowerCase() && outputs.some((other) => other.path.toLowerCase() === model);
}
