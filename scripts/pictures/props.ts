/*
 * Builds the props as groups of simple meshes. The small makers `box`, `rod`, `ball` and `ring` go
 * through `solid`, which gives them a shared material and shadows; `at` then places a part and
 * `group` joins parts into one thing. Those makers centre their shape on its own origin, so a part
 * that stands at 0 is placed at half its height. Flat pictures and glowing or lit panes skip
 * `solid` and use unlit materials. Materials are reused between props, while geometry and canvases
 * are made anew on each call.
 */
import {
  BufferGeometry,
  CanvasTexture,
  CapsuleGeometry,
  CatmullRomCurve3,
  ConeGeometry,
  CylinderGeometry,
  ExtrudeGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshPhysicalMaterial,
  Object3D,
  PlaneGeometry,
  Shape,
  SphereGeometry,
  SRGBColorSpace,
  TorusGeometry,
  TubeGeometry,
  Vector3,
} from "three";
import { RoundedBoxGeometry } from "three/addons/geometries/RoundedBoxGeometry.js";

/** Things that bots work with, made of simple shapes. Each stands on the floor, with its foot at 0. */

export const ink = "#1d1e22";
export const red = "#f82937";
const paper = "#fbfaf7";

/**
 * Materials by colour and roughness. They are shared by all parts that ask for the same pair, so
 * changing one on a mesh would change the others as well.
 */
const materials = new Map<string, MeshPhysicalMaterial>();

function material(color: string, roughness: number): MeshPhysicalMaterial {
  const key = `${color} ${roughness}`;
  const known = materials.get(key);
  if (known) return known;
  // Below a roughness of 0.4 a part gets a strong glossy coat; at exactly 0.4 it still gets the
  // faint one.
  const made = new MeshPhysicalMaterial({ color, roughness, clearcoat: roughness < 0.4 ? 0.7 : 0.15 });
  materials.set(key, made);
  return made;
}

function solid(geometry: BufferGeometry, color: string, roughness = 0.5): Mesh {
  const mesh = new Mesh(geometry, material(color, roughness));
  mesh.castShadow = true;
  mesh.receiveShadow = true;
  return mesh;
}

/**
 * The corner is capped at half the shortest side, since a larger rounding would not fit. A
 * monitor's foot, 0.05 high, gets 0.025 in place of the usual 0.06.
 */
export const box = (
  width: number,
  height: number,
  depth: number,
  color: string,
  corner = 0.06,
  rough = 0.5,
) =>
  solid(
    new RoundedBoxGeometry(width, height, depth, 5, Math.min(corner, width / 2, height / 2, depth / 2)),
    color,
    rough,
  );
/**
 * Stands upright along y. A quarter turn of `tilt` lays it along z, and one of `roll` lays it
 * along x. A different `top` makes it a cone with its end cut off.
 */
export const rod = (radius: number, height: number, color: string, top = radius, rough = 0.5) =>
  solid(new CylinderGeometry(top, radius, height, 48), color, rough);
const ball = (radius: number, color: string, rough = 0.5) =>
  solid(new SphereGeometry(radius, 48, 32), color, rough);
/**
 * Stands upright, facing z. An arc of half a turn gives the upper half, an arch with its ends at
 * the height of its centre.
 */
const ring = (radius: number, thickness: number, color: string, arc = Math.PI * 2, rough = 0.4) =>
  solid(new TorusGeometry(radius, thickness, 24, 64, arc), color, rough);

interface Place {
  readonly x?: number;
  readonly y?: number;
  readonly z?: number;
  /** Turns around the three axes. */
  readonly tilt?: number;
  readonly turn?: number;
  readonly roll?: number;
  readonly scale?: number;
}

/**
 * Sets position, rotation and scale in full, so what is left out goes back to its default and a
 * second call on the same thing undoes the first. To move something already placed, wrap it in
 * `group` and place that. It changes the thing it gets and returns it.
 */
export function at<Thing extends Object3D>(
  thing: Thing,
  { x = 0, y = 0, z = 0, tilt = 0, turn = 0, roll = 0, scale = 1 }: Place,
): Thing {
  thing.position.set(x, y, z);
  thing.rotation.set(tilt, turn, roll);
  thing.scale.setScalar(scale);
  return thing;
}

/**
 * An object has one parent at a time, so a part added here leaves any group it was in.
 */
export function group(...things: readonly Object3D[]): Group {
  return new Group().add(...things);
}

/** A flat picture, drawn by hand on a canvas of 400 units in width. */
export function picture(
  width: number,
  height: number,
  draw: (context: CanvasRenderingContext2D, height: number) => void,
): Mesh {
  const canvas = document.createElement("canvas");
  canvas.width = 800;
  canvas.height = Math.round((800 * height) / width);
  const context = canvas.getContext("2d")!;
  // The canvas has 800 pixels across, twice the 400 units that `draw` works in, for sharper edges.
  // The height is passed in the same units: a picture of 1.05 by 1.5 gets 1143 pixels, so 571.5
  // units.
  context.scale(2, 2);
  draw(context, canvas.height / 2);
  const map = new CanvasTexture(canvas);
  // Canvas colours are sRGB; without this they would be taken as linear and come out too pale.
  map.colorSpace = SRGBColorSpace;
  map.anisotropy = 8;
  // Neither light nor tone mapping touches this material, so the picture keeps the colours it was
  // drawn in.
  return new Mesh(new PlaneGeometry(width, height), new MeshBasicMaterial({ map, toneMapped: false }));
}

/** A board or screen with something on it. */
export function board(
  width: number,
  height: number,
  draw: (context: CanvasRenderingContext2D, height: number) => void,
  frame = paper,
): Group {
  // The picture's lower edge is at 0 and the frame reaches 0.05 beyond it on each side. The
  // frame's front is at z = 0.04, so the picture at 0.045 lies just before it and the two don't
  // flicker.
  return group(
    at(box(width + 0.1, height + 0.1, 0.08, frame), { y: height / 2 }),
    at(picture(width, height, draw), { y: height / 2, z: 0.045 }),
  );
}

/** On legs, leaning back a little. */
export function easel(content: Group, height: number): Group {
  const legs = [-0.5, 0.5].map((x) =>
    at(rod(0.035, height + 1.2, "#b98a57"), { x, y: height / 2 + 0.5, z: -0.1 }),
  );
  // The content's own foot is put at `height`, right above the shelf, whose top is at `height` -
  // 0.025.
  return group(...legs, at(content, { y: height }), at(box(1.3, 0.07, 0.2, "#b98a57"), { y: height - 0.06 }));
}

export function monitor(
  draw: (context: CanvasRenderingContext2D, height: number) => void,
  width = 1.7,
): Group {
  return group(
    at(board(width, width * 0.6, draw, ink), { y: 0.35 }),
    at(rod(0.05, 0.35, "#8d8f96"), { y: 0.18, z: -0.08 }),
    at(box(0.6, 0.05, 0.4, "#8d8f96"), { y: 0.025 }),
  );
}

export function desk(width: number, color = "#e9dcc8"): Group {
  // Legs of 0.95, centred at 0.475, reach from the floor to the underside of the top, which is 0.1
  // thick around 1. Things on the desk therefore stand at 1.05.
  const legs = [-1, 1].map((side) =>
    at(rod(0.05, 0.95, "#8d8f96"), { x: side * (width / 2 - 0.2), y: 0.475 }),
  );
  return group(at(box(width, 0.1, 1, color), { y: 1 }), ...legs);
}

export function filmCamera(): Group {
  const legs = [0, 1, 2].map((leg) => {
    const angle = (leg * Math.PI * 2) / 3;
    // The outer group hangs from the camera's underside at 1.5. Its roll is applied before its
    // turn, so each leg first leans outwards, its foot moving from 0.3 to about 0.45 from the
    // middle, and is then turned to its third of the circle. Both on one object work only in this
    // order of axes.
    return at(group(at(rod(0.035, 1.6, ink), { y: -0.75, x: 0.3 })), { y: 1.5, turn: angle, roll: 0.1 });
  });
  return group(
    ...legs,
    at(box(0.95, 0.6, 0.55, ink, 0.08, 0.35), { y: 1.85 }),
    at(rod(0.22, 0.4, "#34363c", 0.26, 0.3), { x: 0.62, y: 1.85, roll: -Math.PI / 2 }),
    at(rod(0.19, 0.02, "#7fb4d8", 0.19, 0.05), { x: 0.83, y: 1.85, roll: Math.PI / 2 }),
    ...[-0.2, 0.25].map((x) => at(rod(0.24, 0.12, "#4a4c53", 0.24, 0.35), { x, y: 2.32, tilt: Math.PI / 2 })),
    at(ball(0.05, red), { x: -0.35, y: 2.02, z: 0.27 }),
  );
}

export function softbox(): Group {
  // An unlit surface that looks bright by itself but lights nothing around it. It sits at 0.16,
  // just before the box's front at 0.15.
  const glow = new Mesh(new PlaneGeometry(0.95, 0.95), new MeshBasicMaterial({ color: "#fffdf5" }));
  return group(
    at(rod(0.035, 2.7, ink), { y: 1.35 }),
    at(box(0.9, 0.05, 0.9, ink), { y: 0.03 }),
    at(group(box(1.1, 1.1, 0.3, ink, 0.05), at(glow, { z: 0.16 })), { y: 2.8, turn: 0.5, tilt: 0.25 }),
  );
}

export function clapper(): Group {
  // The stripes are 0.09 deep on a bar of 0.08, so they stand out by 0.005 at front and back. They
  // share the bar's group and tilt with it.
  const stripes = [-0.3, 0, 0.3].map((x) => at(box(0.14, 0.13, 0.09, paper, 0.01), { x, roll: 0 }));
  return group(
    at(box(0.95, 0.6, 0.08, ink, 0.03), { y: 0.3 }),
    at(group(box(0.95, 0.13, 0.08, ink, 0.02), ...stripes), { y: 0.76, x: -0.03, roll: 0.22 }),
  );
}

export function handbag(color = "#c8865a", trim = "#8c5230"): Group {
  // Half a ring. Its ends are at 1.02, a little below the bag's top at 1.055, so they disappear
  // into the body.
  const handle = ring(0.42, 0.045, trim, Math.PI);
  return group(
    at(box(1.5, 1.05, 0.55, color, 0.2, 0.42), { y: 0.53 }),
    at(box(1.54, 0.6, 0.1, trim, 0.05, 0.4), { y: 0.82, z: 0.27 }),
    at(box(0.26, 0.2, 0.06, "#e3b75c", 0.04, 0.15), { y: 0.56, z: 0.35 }),
    at(handle, { y: 1.02 }),
    ...[-0.42, 0.42].map((x) => at(ring(0.07, 0.02, "#e3b75c", Math.PI * 2, 0.15), { x, y: 1.05, z: 0.06 })),
  );
}

export function sneaker(color = "#f4f1ea", accent = red): Group {
  const slab = (
    points: readonly (readonly [number, number])[],
    depth: number,
    bevel: number,
    tint: string,
  ) => {
    // A closed, smooth outline through the points in their order, so they must go around the shape
    // without crossing. The curve is then cut into 120 short straight pieces.
    const curve = new CatmullRomCurve3(
      points.map(([x, y]) => new Vector3(x, y, 0)),
      true,
      "catmullrom",
      0.4,
    );
    const shape = new Shape();
    for (const [index, { x, y }] of curve.getPoints(120).entries())
      if (index === 0) shape.moveTo(x, y);
      else shape.lineTo(x, y);
    const geometry = new ExtrudeGeometry(shape, {
      depth,
      bevelEnabled: true,
      bevelSize: bevel,
      bevelThickness: bevel,
      bevelSegments: 8,
    });
    // Extruding starts at z = 0 and goes one way, so this centres the slab. Bevels add to the
    // depth on both sides: the upper is 0.42 + 2 * 0.11 = 0.64 thick and the stripe 0.684, which
    // leaves the stripe showing by 0.022 on each side.
    geometry.translate(0, 0, -depth / 2);
    return solid(geometry, tint, 0.45);
  };
  const upper = [
    [-1, 0.26],
    [-1.04, 0.6],
    [-1.08, 1.04],
    [-0.8, 0.92],
    [-0.5, 0.96],
    [-0.32, 1.06],
    [0.05, 0.76],
    [0.5, 0.56],
    [0.9, 0.5],
    [1.12, 0.36],
    [1.08, 0.24],
  ] as const;
  const sole = [
    [-1.2, 0.12],
    [-1.18, 0.3],
    [-0.2, 0.26],
    [1.05, 0.26],
    [1.25, 0.2],
    [1.1, 0.06],
    [0, 0.05],
  ] as const;
  const stripe = [
    [-0.75, 0.38],
    [-0.1, 0.4],
    [0.35, 0.62],
    [0.2, 0.68],
    [-0.2, 0.55],
  ] as const;
  // Each lace is 0.19 further forward and 0.105 lower than the last, to follow the slope of the
  // upper, and is tilted to lie across the shoe.
  const laces = [0, 1, 2, 3].map((index) =>
    at(solid(new CapsuleGeometry(0.035, 0.42, 6, 12), accent), {
      x: -0.32 + index * 0.19,
      y: 1.06 - index * 0.105,
      tilt: Math.PI / 2,
    }),
  );
  return group(
    slab(upper, 0.42, 0.11, color),
    slab(sole, 0.66, 0.03, "#ffffff"),
    slab(stripe, 0.66, 0.012, accent),
    ...laces,
  );
}

export function cosmetics(): Group {
  // The cap is 0.26 high and centred 0.13 above the body, so it rests right on top at any height.
  const bottle = (height: number, color: string, cap: string) =>
    group(
      at(rod(0.24, height, color, 0.24, 0.18), { y: height / 2 }),
      at(rod(0.13, 0.26, cap, 0.13, 0.25), { y: height + 0.13 }),
    );
  return group(
    at(bottle(1.1, "#e7b8a4", "#d6a04f"), { x: -0.75 }),
    at(bottle(0.75, "#f3dfd2", "#2b2c31"), { x: -0.1, z: 0.35 }),
    at(
      group(
        at(rod(0.36, 0.36, "#cf7d6b", 0.36, 0.2), { y: 0.18 }),
        at(rod(0.38, 0.16, "#d6a04f", 0.38, 0.2), { y: 0.44 }),
      ),
      {
        x: 0.65,
        z: 0.1,
      },
    ),
  );
}

export function record(label: string): Group {
  // Centred on its own middle, not on a floor. The disc's top is at 0.015; the rings and the label
  // reach slightly above it to be seen.
  return group(
    rod(0.7, 0.03, "#08090b", 0.7, 0.5),
    ...[0.35, 0.47, 0.6].map((radius) =>
      at(ring(radius, 0.006, "#3a3c43", Math.PI * 2, 0.3), { y: 0.017, tilt: Math.PI / 2 }),
    ),
    at(rod(0.24, 0.035, label), { y: 0.002 }),
  );
}

export function turntable(): Group {
  return group(
    at(box(1.7, 0.2, 1.4, "#2a2c32", 0.06, 0.35), { y: 0.1 }),
    at(record(red), { x: -0.12, y: 0.23 }),
    at(rod(0.03, 0.85, "#c9ccd4", 0.03, 0.2), { x: 0.58, y: 0.3, z: 0.05, tilt: Math.PI / 2, turn: -0.2 }),
  );
}

export function headphones(): Group {
  return group(
    at(ring(0.98, 0.07, ink, Math.PI), { y: 0 }),
    ...[-0.98, 0.98].map((x) => at(rod(0.32, 0.24, red, 0.32, 0.35), { x, roll: Math.PI / 2 })),
  );
}

export function megaphone(): Group {
  // The roll points the cone's tip to -x and its wide end to +x. The tip is at -0.45, half the
  // cone's length, where the white piece is put.
  return group(
    at(solid(new ConeGeometry(0.42, 0.9, 48, 1, false), red, 0.35), { roll: Math.PI / 2 }),
    at(rod(0.16, 0.24, "#ffffff"), { x: -0.45, roll: Math.PI / 2 }),
  );
}

function house(width: number, height: number, depth: number, color: string, isLit: boolean): Group {
  // As many windows as fit at this spacing, but at least one. A house of 0.62 by 1.3 gets 3 rows
  // and 2 columns.
  const rows = Math.max(1, Math.floor(height / 0.34));
  const columns = Math.max(1, Math.floor(width / 0.26));
  const windows = Array.from({ length: rows * columns }, (_, index) => {
    // Leaves every third window dark, and the height shifts which ones. For a height of 1.3 the
    // sums are 13, 20 and 27, so the third is off. It is worked out, not random, so a city built
    // anew for each frame keeps the same lights.
    const isOn = isLit && (index * 7 + Math.round(height * 10)) % 3 !== 0;
    const pane = new Mesh(
      new PlaneGeometry(0.11, 0.17),
      new MeshBasicMaterial({ color: isOn ? "#ffd98a" : "#6c7887" }),
    );
    return at(pane, {
      x: -width / 2 + (((index % columns) + 0.5) * width) / columns,
      y: ((Math.floor(index / columns) + 0.5) * height) / rows,
      z: depth / 2 + 0.004,
    });
  });
  return group(at(box(width, height, depth, color, 0.03, 0.75), { y: height / 2 }), ...windows);
}

export function train(): Group {
  // Makes a new car on each call, as one object can't be in three places. Cars are 0.9 long and
  // 0.95 apart, with the middle one at the origin.
  const car = (color: string) =>
    group(
      at(box(0.9, 0.36, 0.34, color, 0.1, 0.3), { y: 0.24 }),
      at(box(0.72, 0.13, 0.35, "#22303d", 0.03, 0.15), { y: 0.28 }),
      ...[-0.28, 0.28].map((x) => at(rod(0.07, 0.36, ink), { x, y: 0.06, tilt: Math.PI / 2 })),
    );
  return group(at(car(red), { x: -0.95 }), car("#f6f1e7"), at(car("#f6f1e7"), { x: 0.95 }));
}

export function server(color = "#34363c"): Group {
  // Lights up to the remainder of the unit by 3 are green, so the five units show 1, 2, 3, 1 and 2
  // of them.
  const units = [0, 1, 2, 3, 4].map((unit) =>
    group(
      at(box(0.86, 0.26, 0.06, "#202227", 0.03, 0.3), { y: 0.26 + unit * 0.34, z: 0.36 }),
      ...[0, 1, 2].map((light) =>
        at(ball(0.028, light <= unit % 3 ? "#4ee08b" : "#5b5e67", 0.3), {
          x: 0.2 + light * 0.1,
          y: 0.26 + unit * 0.34,
          z: 0.4,
        }),
      ),
    ),
  );
  return group(at(box(1, 1.9, 0.7, color, 0.07, 0.4), { y: 0.95 }), ...units);
}

export function cable(color: string, ...points: readonly (readonly [number, number, number])[]): Mesh {
  // The curve passes through the points in order and stays open.
  const curve = new CatmullRomCurve3(points.map(([x, y, z]) => new Vector3(x, y, z)));
  return solid(new TubeGeometry(curve, 80, 0.035, 12), color, 0.4);
}

export function podium(radius: number, height: number, color: string): Group {
  return group(at(rod(radius, height, color, radius, 0.7), { y: height / 2 }));
}

export function city(isLit: boolean): Object3D {
  const tints = isLit
    ? ["#44506a", "#5b4a6b", "#6b5560", "#3c5266", "#514a72"]
    : ["#e8e4da", "#d9d6ce", "#f1eee6", "#cfd4d6", "#e3dccf"];
  const houses: Object3D[] = [];
  for (let row = 0; row < 3; row += 1)
    for (let column = 0; column < 9; column += 1) {
      // The remainder spreads six heights in a fixed pattern, and each row further back is 0.3
      // taller, so it shows above the one in front. The first house is 0.7 + 0 + 0.6 = 1.3 high;
      // across the city heights run from 0.7 to 2.6.
      const height = 0.7 + ((column * 5 + row * 7) % 6) * 0.26 + (2 - row) * 0.3;
      houses.push(
        at(house(0.62, height, 0.6, tints[(column + row * 2) % 5]!, isLit), {
          x: (column - 4) * 0.76,
          z: row * 0.95 - 1.4,
        }),
      );
    }
  return group(...houses);
}

/**
 * The origin is near the rail and the posts reach down to -1.05, so callers lift it. Its top is at
 * 0.095, which is why a train goes about 0.1 higher than the track.
 */
export const track = () =>
  group(
    at(box(6.8, 0.09, 0.5, "#8a6f5a", 0.02), { y: 0.05 }),
    ...[-3, -1.5, 0, 1.5, 3].map((x) => at(rod(0.05, 1.1, "#8a6f5a"), { x, y: -0.5 })),
  );
