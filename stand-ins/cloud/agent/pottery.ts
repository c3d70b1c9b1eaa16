/*
 * Turns a pot's wall, given as a few points, into a 3D model file. The wall is rounded, thickened
 * into a closed outline and spun around the upright axis into rings of points joined by triangles.
 * The raw numbers are then laid out either plainly or compressed, and packed with a JSON
 * description into one binary glTF file. The version for rooms takes the plain file, loads it with
 * three.js and exports it as USDZ.
 */
import { MeshoptEncoder } from "meshoptimizer";

// Importers of this module wait here, so throwPot can use the encoder without being asynchronous
// itself.
await MeshoptEncoder.ready;

/** What a pot is turned from: points of its wall from the foot to the rim, as [radius, height] in metres. */
type Wall = readonly (readonly [radius: number, height: number])[];

interface Pot {
  readonly wall: Wall;
  /** Red, green and blue of the glaze, each from 0 to 1, in linear light. */
  readonly glaze: readonly [number, number, number];
}

/**
 * Thickness of the wall and of the floor, in metres like the points.
 */
const clay = 0.005;
/**
 * Steps around the axis. A multiple of four puts points at each quarter turn, which the bounds in
 * modelOf count on.
 */
const segments = 64;
/**
 * Steps between two given points: a wall of five points becomes 4 * 6 + 1 = 25.
 */
const roundness = 6;

/** Pots that the agent can throw, by name. */
export const pots = {
  cup: {
    wall: [
      [0.026, 0],
      [0.038, 0.008],
      [0.042, 0.03],
      [0.043, 0.06],
      [0.044, 0.088],
    ],
    glaze: [0.17, 0.26, 0.14],
  },
  bowl: {
    wall: [
      [0.03, 0],
      [0.034, 0.008],
      [0.064, 0.024],
      [0.084, 0.05],
      [0.09, 0.068],
    ],
    glaze: [0.46, 0.25, 0.04],
  },
  vase: {
    wall: [
      [0.034, 0],
      [0.05, 0.03],
      [0.062, 0.08],
      [0.05, 0.13],
      [0.022, 0.165],
      [0.021, 0.19],
      [0.032, 0.21],
    ],
    glaze: [0.36, 0.07, 0.025],
  },
  plate: {
    wall: [
      [0.06, 0],
      [0.07, 0.004],
      [0.1, 0.01],
      [0.126, 0.024],
    ],
    glaze: [0.03, 0.08, 0.16],
  },
  jug: {
    wall: [
      [0.036, 0],
      [0.052, 0.02],
      [0.056, 0.06],
      [0.046, 0.11],
      [0.036, 0.14],
      [0.042, 0.165],
    ],
    glaze: [0.5, 0.43, 0.32],
  },
  bottle: {
    wall: [
      [0.036, 0],
      [0.046, 0.012],
      [0.047, 0.09],
      [0.038, 0.12],
      [0.014, 0.145],
      [0.013, 0.19],
      [0.017, 0.196],
    ],
    glaze: [0.012, 0.016, 0.022],
  },
} as const satisfies Readonly<Record<string, Pot>>;

/** Throws a pot, as a model file; compressed, as models for the web are, when asked. */
export function throwPot({ wall, glaze }: Pot, isCompressed = false): Buffer {
  const outside = smooth(wall);
  // The inside is the outside moved towards the axis by the clay, but never past it. Its first
  // point is lifted to the top of the floor, other points lower than that are dropped, and the
  // order is turned round so that the outline can come back down from the rim.
  const inside = outside
    .map(([radius, height], index) => [Math.max(0, radius - clay), index === 0 ? clay : height] as const)
    .filter(([, height]) => height >= clay)
    .toReversed();
  const floor = outside[0]!;
  // The outline runs from the axis under the foot, outwards, up the outside, over the rim, down
  // the inside and back to the axis on top of the floor. The direction matters: modelOf derives
  // from it which side of the clay faces out.
  return modelOf([[0, 0], floor, ...outside.slice(1), ...inside, [0, clay]], glaze, isCompressed);
}

/** The same pot in the format in which phones and headsets show things in a room. */
export async function throwPotForRoom(pot: Pot): Promise<Buffer> {
  // The 3D engine would keep the service from starting for a while.
  const [{ FrontSide, Mesh }, { GLTFLoader }, { USDZExporter }] = await Promise.all([
    import("three"),
    import("three/addons/loaders/GLTFLoader.js"),
    import("three/addons/exporters/USDZExporter.js"),
  ]);
  // Left uncompressed, because the loader below is given no decoder for the packed form.
  const file = throwPot(pot);
  // A Buffer can be a window onto a larger block of memory, so only its own range is copied out
  // for the loader.
  const bytes = file.buffer.slice(file.byteOffset, file.byteOffset + file.length) as ArrayBuffer;
  const { scene } = await new GLTFLoader().parseAsync(bytes, "");
  // The model asks for double-sided material, which is changed here before the export. The inside
  // of the pot has triangles of its own that face inwards, so it stays visible with front sides
  // alone.
  scene.traverse((part) => {
    if (part instanceof Mesh) Object.assign(part.material as object, { side: FrontSide });
  });
  return Buffer.from(await new USDZExporter().parseAsync(scene));
}

/** Rounds the wall between its points. */
function smooth(wall: Wall): Wall {
  // Before the first and after the last point, the end point stands in for the missing neighbour.
  const at = (index: number) => wall[Math.min(wall.length - 1, Math.max(0, index))]!;
  // A Catmull-Rom curve from b to c, with a and d setting the slope. It passes through the given
  // points: part 0 gives b and part 1 gives c. Halfway between the cup's first two radii, 0.026
  // and 0.038, it gives 0.03175.
  const between = (index: number, part: number, axis: 0 | 1) => {
    const [a, b, c, d] = [at(index - 1)[axis], at(index)[axis], at(index + 1)[axis], at(index + 2)[axis]];
    return b + 0.5 * part * (c - a + part * (2 * a - 5 * b + 4 * c - d + part * (3 * (b - c) + d - a)));
  };
  const steps = Array.from({ length: (wall.length - 1) * roundness + 1 }, (_, step) => step / roundness);
  return steps.map((step) => {
    // The last step would begin a stretch that doesn't exist, so it counts as the end of the one
    // before: step 4 of a five-point wall becomes index 3 with part 1.
    const index = Math.min(wall.length - 2, Math.floor(step));
    return [between(index, step - index, 0), between(index, step - index, 1)];
  });
}

/**
 * Spins the outline into rings, one per row, and describes them as glTF. The accessors refer to
 * positions, normals and indices by number, so that order must stay the same in parts, counts and
 * modes.
 */
function modelOf(profile: Wall, glaze: Pot["glaze"], isCompressed: boolean): Buffer {
  const positions: number[] = [];
  const normals: number[] = [];
  const indices: number[] = [];
  for (const [row, [radius, height]] of profile.entries()) {
    const [before, after] = [profile[Math.max(0, row - 1)]!, profile[Math.min(profile.length - 1, row + 1)]!];
    const [across, up] = [after[0] - before[0], after[1] - before[1]];
    // Where both neighbours are the same point the length is 0; dividing by 1 then gives a zero
    // normal instead of NaN.
    const length = Math.hypot(across, up) || 1;
    // Each ring has 65 points, the last in the same place as the first, so triangles close the
    // ring without wrapping their indices.
    for (let segment = 0; segment <= segments; segment++) {
      const angle = (segment / segments) * 2 * Math.PI;
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      positions.push(radius * cos, height, radius * sin);
      normals.push((up / length) * cos, -across / length, (up / length) * sin);
      // The first row has no ring before it, and the last point of a ring has no next one to join.
      if (row === 0 || segment === segments) continue;
      const here = row * (segments + 1) + segment;
      const below = here - segments - 1;
      // Two triangles fill the square between two rings. For row 1, segment 0 they are 0, 65, 1
      // and 1, 65, 66. Their winding agrees with the normals above, so change both together.
      indices.push(below, here, below + 1, below + 1, here, here + 1);
    }
  }
  // Indices have 16 bits and would wrap silently past 65535, which leaves room for 1008 rows of 65
  // points.
  const parts = [new Float32Array(positions), new Float32Array(normals), new Uint16Array(indices)];
  const buffers = parts.map((part) => Buffer.from(part.buffer));
  // The widest ring reaches this far in both directions on x and z, which gives the bounds of the
  // positions.
  const radius = Math.max(...profile.map(([one]) => one));
  const heights = profile.map(([, height]) => height);
  const count = positions.length / 3;
  const description = {
    asset: { version: "2.0" },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0 }],
    meshes: [{ primitives: [{ attributes: { POSITION: 0, NORMAL: 1 }, indices: 2, material: 0 }] }],
    materials: [
      {
        pbrMetallicRoughness: { baseColorFactor: [...glaze, 1], metallicFactor: 0, roughnessFactor: 0.38 },
        doubleSided: true,
      },
    ],
    accessors: [
      {
        bufferView: 0,
        componentType: 5126,
        count,
        type: "VEC3",
        min: [-radius, Math.min(...heights), -radius],
        max: [radius, Math.max(...heights), radius],
      },
      { bufferView: 1, componentType: 5126, count, type: "VEC3" },
      { bufferView: 2, componentType: 5123, count: indices.length, type: "SCALAR" },
    ],
    ...(isCompressed ? compressed(buffers, [count, count, indices.length]) : plain(buffers)),
  };
  // The raw bytes travel with the description only this far; they must not end up in the JSON.
  const { numbers, ...rest } = description;
  return packed(Buffer.from(JSON.stringify(rest)), numbers);
}

/** Where each of the parts lies among the numbers of a model. */
function plain(parts: readonly Buffer[]) {
  // Needs no filler between the parts: positions and normals take 12 bytes per point, so the part
  // after them starts at a whole word.
  const numbers = Buffer.concat(parts);
  return {
    numbers,
    bufferViews: parts.map(({ length }, index) => ({
      buffer: 0,
      ...spanOf(parts, index),
      byteLength: length,
    })),
    buffers: [{ byteLength: numbers.length }],
  };
}

/**
 * Also listed as required, so a reader that lacks this extension has to refuse the model.
 */
const compression = "EXT_meshopt_compression";

/** The same parts, each packed by itself. The second buffer holds nothing: it only tells how large all are unpacked. */
function compressed(parts: readonly Buffer[], counts: readonly number[]) {
  const modes = ["ATTRIBUTES", "ATTRIBUTES", "TRIANGLES"];
  // Bytes per element: 12 for a position or normal, 2 for an index.
  const strides = parts.map(({ length }, index) => length / counts[index]!);
  const packs = parts.map((part, index) =>
    Buffer.from(MeshoptEncoder.encodeGltfBuffer(part, counts[index]!, strides[index]!, modes[index]!, 0)),
  );
  // Each begins at a whole word.
  const aligned = packs.map((pack) => padded(pack, "\0"));
  // Offsets count the filler, while the byteLength given for each pack leaves it out.
  const numbers = Buffer.concat(aligned);
  return {
    numbers,
    extensionsUsed: [compression],
    extensionsRequired: [compression],
    bufferViews: parts.map(({ length }, index) => ({
      buffer: 1,
      ...spanOf(parts, index),
      byteLength: length,
      ...(index < 2 && { byteStride: strides[index] }),
      extensions: {
        [compression]: {
          buffer: 0,
          ...spanOf(aligned, index),
          byteLength: packs[index]!.length,
          byteStride: strides[index],
          count: counts[index],
          mode: modes[index],
        },
      },
    })),
    buffers: [
      { byteLength: numbers.length },
      {
        byteLength: parts.reduce((sum, { length }) => sum + length, 0),
        extensions: { [compression]: { fallback: true } },
      },
    ],
  };
}

/**
 * Adds up the lengths before the part: with lengths 120, 120 and 40, the third starts at 240.
 */
function spanOf(parts: readonly Buffer[], index: number): { readonly byteOffset: number } {
  return { byteOffset: parts.slice(0, index).reduce((sum, { length }) => sum + length, 0) };
}

/** The binary form of a glTF model: a header, the description, and the numbers. */
function packed(description: Buffer, numbers: Buffer): Buffer {
  const chunks = [
    { type: 0x4e4f534a, bytes: padded(description, " ") },
    { type: 0x004e4942, bytes: padded(numbers, "\0") },
  ];
  const words = (...values: readonly number[]) => {
    const bytes = Buffer.alloc(values.length * 4);
    for (const [index, value] of values.entries()) bytes.writeUInt32LE(value, index * 4);
    return bytes;
  };
  // The length written before a chunk includes its filler.
  const body = chunks.flatMap(({ type, bytes }) => [words(bytes.length, type), bytes]);
  // The 12 bytes are the three words of the header, which the total has to include.
  const length = 12 + body.reduce((sum, bytes) => sum + bytes.length, 0);
  return Buffer.concat([words(0x46546c67, 2, length), ...body]);
}

/**
 * Fills up to a multiple of four: 5 bytes get 3 more. The outer remainder keeps 8 bytes from
 * getting 4 needless ones.
 */
function padded(bytes: Buffer, filler: string): Buffer {
  return Buffer.concat([bytes, Buffer.alloc((4 - (bytes.length % 4)) % 4, filler)]);
}
