export interface Point {
  readonly x: number;
  readonly y: number;
}

/** What pointers and wheels move. Positions are in CSS pixels from the pan element's upper left corner. */
export interface ZoomSurface {
  readonly stage: HTMLElement;
  readonly pan: HTMLElement;
  /** There is a picture, and people may move it. */
  readonly isReady: () => boolean;
  readonly isPannable: () => boolean;
  readonly zoom: () => number;
  /** Ends a running animation. */
  readonly halt: () => void;
  /** The point of the picture that lies under a position, in the picture's pixels. */
  readonly pointAt: (position: Point) => Point;
  /** Zooms, with a point of the picture under a position. */
  readonly zoomAbout: (zoom: number, point: Point, position: Point) => void;
}

/** Where an event happened on the surface. */
export function positionIn(
  { pan }: ZoomSurface,
  { clientX, clientY }: { readonly clientX: number; readonly clientY: number },
): Point {
  const { left, top } = pan.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}
