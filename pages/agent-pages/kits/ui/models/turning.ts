/** How a view is turned by hand, and what is left of it after the pointer is up. */
export interface Turning {
  yaw: number;
  pitch: number;
  /** What the last move of the pointer added to the yaw. */
  speed: number;
  idleSeconds: number;
  isHeld: boolean;
}

interface Reach {
  /** Radians for each pixel across. */
  readonly across: number;
  /** Radians for each pixel down. */
  readonly down: number;
  /** How far the view tips up and down. */
  readonly tip: number;
}

export function turnByHand(
  element: HTMLElement,
  yaw: number,
  { across, down, tip }: Reach,
  signal: AbortSignal,
): Turning {
  const turning: Turning = { yaw, pitch: 0, speed: 0, idleSeconds: 0, isHeld: false };
  let start = { x: 0, y: 0, yaw: 0, pitch: 0 };
  element.addEventListener(
    "pointerdown",
    ({ pointerId, clientX, clientY, button, target }) => {
      // Buttons over the picture are pressed, not dragged.
      if (
        button !== 0 ||
        (target instanceof Element && target.closest("button, a") !== element.closest("button, a"))
      )
        return;
      element.setPointerCapture(pointerId);
      start = { x: clientX, y: clientY, yaw: turning.yaw, pitch: turning.pitch };
      Object.assign(turning, { isHeld: true, speed: 0, idleSeconds: 0 });
      element.toggleAttribute("data-dragging", true);
    },
    { signal },
  );
  element.addEventListener(
    "pointermove",
    ({ clientX, clientY }) => {
      if (!turning.isHeld) return;
      const next = start.yaw + across * (clientX - start.x);
      turning.speed = next - turning.yaw;
      turning.yaw = next;
      turning.pitch = Math.min(tip, Math.max(-tip, start.pitch + down * (clientY - start.y)));
      turning.idleSeconds = 0;
    },
    { signal },
  );
  const release = () => {
    turning.isHeld = false;
    element.toggleAttribute("data-dragging", false);
  };
  for (const name of ["pointerup", "pointercancel"]) element.addEventListener(name, release, { signal });
  return turning;
}

interface Coasting {
  /** What is left of the speed after each frame. */
  readonly friction: number;
  readonly restSeconds: number;
  /** Radians a second that the view turns by itself after its rest. */
  readonly idleSpeed: number;
}

/** Lets the view run on after a push, and turn slowly once it has been left alone. */
export function coast(
  turning: Turning,
  seconds: number,
  { friction, restSeconds, idleSpeed }: Coasting,
  isStill: boolean,
): void {
  if (turning.isHeld) return;
  turning.speed *= friction;
  turning.yaw += turning.speed;
  if (turning.idleSeconds > restSeconds && !isStill) turning.yaw += idleSpeed * seconds;
}
