import type { Piece, Scene } from "./piece.ts";

/** Shows the piece as it is at a moment. */
export function playhead({ scenes }: Piece): (seconds: number) => Scene {
  const animations = new Set<Animation>();
  return (seconds) => {
    const scene = scenes.find(({ end }) => seconds < end) ?? scenes.at(-1)!;
    for (const { element } of scenes) element.toggleAttribute("data-off", element !== scene.element);
    // One that is over is no longer listed, but comes back when the time does.
    for (const animation of document.getAnimations()) animations.add(animation);
    for (const animation of animations) {
      if (animation.playState === "idle") animations.delete(animation);
      else {
        animation.pause();
        animation.currentTime = (seconds - startOf(animation, scenes)) * 1000;
      }
    }
    // For pieces that draw on a canvas.
    const detail = { seconds, seg: scene.seg, inScene: seconds - scene.start };
    document.dispatchEvent(new CustomEvent("zm-frame", { detail }));
    return scene;
  };
}

/** An animation runs from the start of the scene that it moves. */
function startOf({ effect }: Animation, scenes: readonly Scene[]): number {
  const target = effect instanceof KeyframeEffect ? effect.target : null;
  return scenes.find(({ element }) => element.contains(target))?.start ?? 0;
}
