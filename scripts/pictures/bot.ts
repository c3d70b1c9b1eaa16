import {
  ACESFilmicToneMapping,
  BoxGeometry,
  CapsuleGeometry,
  Color,
  CylinderGeometry,
  DirectionalLight,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshPhysicalMaterial,
  MeshStandardMaterial,
  PCFSoftShadowMap,
  PerspectiveCamera,
  PlaneGeometry,
  PMREMGenerator,
  Scene,
  ShadowMaterial,
  SphereGeometry,
  TorusGeometry,
  Vector3,
  WebGLRenderer,
} from "three";
import { RoomEnvironment } from "three/addons/environments/RoomEnvironment.js";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";

/** A lit stage that draws one moment of whatever stands on it. */
export class Stage {
  readonly canvas: HTMLCanvasElement;
  readonly #renderer: WebGLRenderer;
  readonly #scene = new Scene();
  readonly #camera = new PerspectiveCamera(28, 1, 0.1, 50);
  readonly #floor: Mesh;

  constructor(size: number) {
    this.#renderer = new WebGLRenderer({ antialias: true, alpha: true, preserveDrawingBuffer: true });
    this.#renderer.setSize(size, size);
    this.#renderer.toneMapping = ACESFilmicToneMapping;
    this.#renderer.toneMappingExposure = 1.05;
    this.#renderer.shadowMap.enabled = true;
    this.#renderer.shadowMap.type = PCFSoftShadowMap;
    this.canvas = this.#renderer.domElement;

    this.#scene.environment = new PMREMGenerator(this.#renderer).fromScene(
      new RoomEnvironment(),
      0.04,
    ).texture;
    this.#scene.environmentIntensity = 0.55;
    const sun = new DirectionalLight("#fff4e6", 2.2);
    sun.position.set(2.5, 5, 4);
    sun.castShadow = true;
    sun.shadow.mapSize.set(1024, 1024);
    sun.shadow.radius = 8;
    this.#floor = new Mesh(new PlaneGeometry(20, 20), new ShadowMaterial({ opacity: 0.16 }));
    this.#floor.rotation.x = -Math.PI / 2;
    this.#floor.position.y = -1.75;
    this.#floor.receiveShadow = true;
    this.#scene.add(sun, this.#floor);
  }

  /** Cut out, nothing but the figures is drawn: neither the backdrop nor their shadow. */
  draw(figures: readonly Group[], { backdrop, closeUp = false }: { backdrop?: string; closeUp?: boolean }) {
    this.#scene.background = backdrop ? new Color(backdrop) : null;
    this.#floor.visible = backdrop !== undefined;
    this.#camera.position.set(0, closeUp ? 0.62 : 0.35, closeUp ? 4.6 : 7.8);
    this.#camera.lookAt(new Vector3(0, closeUp ? 0.62 : 0.02, 0));
    this.#scene.add(...figures);
    this.#renderer.render(this.#scene, this.#camera);
    this.#scene.remove(...figures);
  }
}

const accent = new MeshPhysicalMaterial({ color: "#f82937", roughness: 0.35, clearcoat: 0.6 });
const glass = new MeshPhysicalMaterial({ color: "#15161a", roughness: 0.12, clearcoat: 1 });
const light = new MeshBasicMaterial({ color: "#fdfdfd" });

/** The bot: it hovers, looks about, blinks and now and then waves. `pose` takes a share of its loop. */
export class Bot {
  readonly figure = new Group();
  readonly #head = new Group();
  readonly #eyes: readonly Mesh[];
  readonly #arms: readonly Group[];

  constructor(color: string) {
    const shell = new MeshPhysicalMaterial({ color, roughness: 0.42, clearcoat: 0.35 });
    const part = (geometry: Mesh["geometry"], material: Mesh["material"], x = 0, y = 0, z = 0) => {
      const mesh = new Mesh(geometry, material);
      mesh.position.set(x, y, z);
      mesh.castShadow = true;
      return mesh;
    };

    this.#eyes = [-0.26, 0.26].map((x) =>
      part(new CapsuleGeometry(0.075, 0.12, 8, 16), light, x, 0.04, 0.69),
    );
    const smile = part(new TorusGeometry(0.1, 0.022, 8, 24, Math.PI), light, 0, -0.17, 0.7);
    smile.rotation.z = Math.PI;
    const ears = [-0.86, 0.86].map((x) => {
      const ear = part(new CylinderGeometry(0.2, 0.2, 0.14, 32), accent, x);
      ear.rotation.z = Math.PI / 2;
      return ear;
    });
    this.#head.add(
      part(new RoundedBoxGeometry(1.7, 1.3, 1.2, 8, 0.46), shell),
      part(new RoundedBoxGeometry(1.28, 0.84, 0.3, 8, 0.15), glass, 0, 0, 0.53),
      part(new CylinderGeometry(0.03, 0.03, 0.3, 12), glass, 0, 0.76),
      part(new SphereGeometry(0.1, 24, 16), accent, 0, 0.95),
      smile,
      ...ears,
      ...this.#eyes,
    );
    this.#head.position.y = 0.6;

    this.#arms = [-1, 1].map((side) => {
      const arm = new Group();
      arm.position.set(side * 0.53, -0.32, 0);
      arm.add(part(new CapsuleGeometry(0.13, 0.36, 8, 16), shell, side * 0.08, -0.22));
      return arm;
    });
    // The letter on its chest.
    const letter = [
      [0, 0.13, 0],
      [0, 0, 0.85],
      [0, -0.13, 0],
    ].map(([x, y, turn]) => {
      const stroke = part(new CapsuleGeometry(0.03, turn ? 0.28 : 0.2, 4, 8), accent, x, y! - 0.6, 0.49);
      stroke.rotation.z = turn ? -turn : Math.PI / 2;
      return stroke;
    });
    this.figure.add(
      this.#head,
      part(new RoundedBoxGeometry(1.1, 1, 0.95, 8, 0.4), shell, 0, -0.6),
      ...this.#arms,
      ...letter,
    );
  }

  pose(share: number): void {
    const turn = share * Math.PI * 2;
    const wave = Math.max(0, Math.sin(turn - 0.6)) ** 2;
    const blink = Math.min(1, Math.abs(share - 0.18) * 40, Math.abs(share - 0.72) * 40);
    this.figure.position.y = 0.06 * Math.sin(turn);
    this.figure.rotation.y = 0.22 * Math.sin(turn);
    this.#head.rotation.z = 0.06 * Math.sin(turn + 1);
    for (const eye of this.#eyes) eye.scale.y = Math.max(0.12, blink);
    this.#arms[0]!.rotation.z = -0.25 - 0.08 * Math.sin(turn);
    this.#arms[1]!.rotation.z = 0.25 + 2.1 * wave + 0.25 * wave * Math.sin(turn * 6);
  }

  /** Raises an arm, seen from the front, as if it held or showed something. */
  raise(side: "left" | "right", forwards: number, outwards = 0.2): void {
    const arm = this.#arms[side === "left" ? 0 : 1]!;
    arm.rotation.set(-forwards, 0, side === "left" ? -outwards : outwards);
  }
}

const wood = new MeshStandardMaterial({ color: "#c99a66", roughness: 0.8 });
const darkWood = new MeshStandardMaterial({ color: "#a8783f", roughness: 0.85 });

/** The crate that a new bot comes in. Closed, something in it stirs; opened, its sides fall outwards. */
export class Crate {
  readonly figure = new Group();
  readonly #sides: readonly Group[];
  readonly #lid: Group;

  constructor() {
    this.#sides = [0, 1, 2, 3].map((quarter) => {
      const hinge = new Group();
      const panel = boards();
      panel.position.set(0, 1.1, 0);
      hinge.add(panel);
      hinge.position.set(0, -1.1, 1.1);
      const side = new Group();
      side.rotation.y = (quarter * Math.PI) / 2;
      side.add(hinge);
      return side;
    });
    this.#lid = new Group();
    const lid = boards();
    lid.rotation.x = -Math.PI / 2;
    this.#lid.add(lid);
    this.figure.add(...this.#sides, this.#lid);
    this.figure.position.y = -0.6;
  }

  stir(share: number): void {
    const shake = Math.max(0, Math.sin(share * Math.PI * 4)) ** 3;
    this.#lid.position.set(0, 1.12 + 0.05 * shake, 0);
    this.#lid.rotation.set(0, 0, 0.05 * shake * Math.sin(share * 60));
    this.figure.rotation.set(
      0,
      0.5 + 0.03 * shake * Math.sin(share * 50),
      0.02 * shake * Math.sin(share * 70),
    );
    for (const side of this.#sides) side.children[0]!.rotation.x = 0;
  }

  open(share: number): void {
    const lift = Math.min(1, share * 2);
    const fall = Math.min(1, Math.max(0, share - 0.25) * 2.2) ** 2;
    this.figure.rotation.set(0, 0.5, 0);
    this.#lid.position.set(2.6 * lift, 1.12 + 4 * lift, -1.5 * lift);
    this.#lid.rotation.set(2 * lift, 0, -2.6 * lift);
    for (const side of this.#sides) side.children[0]!.rotation.x = (fall * Math.PI) / 2;
  }
}

function boards(): Group {
  const panel = new Group();
  const add = (width: number, height: number, x: number, y: number, z: number, material = wood) => {
    const board = new Mesh(new BoxGeometry(width, height, 0.08), material);
    board.position.set(x, y, z);
    board.castShadow = true;
    board.receiveShadow = true;
    panel.add(board);
  };
  for (let row = 0; row < 5; row += 1) add(2.16, 0.42, 0, -0.88 + row * 0.44, 0);
  for (const x of [-0.96, 0.96]) add(0.24, 2.2, x, 0, 0.06, darkWood);
  return panel;
}
