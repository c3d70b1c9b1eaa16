import type { Camera, Scene, Texture } from "three";
import type { SceneKit } from "../../../protocol/page-bridge.ts";

/** Draws the views of a page. */
export interface Stage {
  /** The light of a room. */
  readonly environment: Texture;
  readonly draw: (scene: Scene, camera: Camera, canvas: HTMLCanvasElement) => void;
  readonly close: () => void;
}

let shared: { readonly stage: Stage; users: number } | undefined;

/**
 * All views share one drawing context, from which each copies its picture: a browser keeps only a few contexts alive,
 * and a page may show dozens of models. It is given up with the last view.
 */
export function joinStage(kit: SceneKit): Stage {
  const joined = (shared ??= { stage: openStage(kit), users: 0 });
  joined.users++;
  const leave = () => {
    if (--joined.users > 0) return;
    joined.stage.close();
    shared = undefined;
  };
  return { ...joined.stage, close: leave };
}

function openStage({ THREE: engine, RoomEnvironment }: SceneKit): Stage {
  const renderer = new engine.WebGLRenderer({ antialias: true, alpha: true });
  renderer.outputColorSpace = engine.SRGBColorSpace;
  renderer.toneMapping = engine.ACESFilmicToneMapping;
  renderer.toneMappingExposure = 1;
  const generator = new engine.PMREMGenerator(renderer);
  const room = new RoomEnvironment();
  const environment = generator.fromScene(room, 0.04);
  room.dispose();
  const { domElement: surface } = renderer;
  renderer.setScissorTest(true);
  return {
    environment: environment.texture,
    draw(scene, camera, canvas) {
      const { width, height } = canvas;
      if (surface.width < width || surface.height < height)
        renderer.setSize(Math.max(surface.width, width), Math.max(surface.height, height), false);
      renderer.setViewport(0, 0, width, height);
      renderer.setScissor(0, 0, width, height);
      renderer.render(scene, camera);
      const pen = canvas.getContext("2d")!;
      pen.clearRect(0, 0, width, height);
      // The engine counts from the foot of its surface.
      pen.drawImage(surface, 0, surface.height - height, width, height, 0, 0, width, height);
    },
    close() {
      environment.dispose();
      generator.dispose();
      renderer.dispose();
      renderer.forceContextLoss();
    },
  };
}
