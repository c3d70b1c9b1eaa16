/** A GLB file with what it describes and one buffer. */
export function glbFile(description: object, buffer: Uint8Array = new Uint8Array()): Blob {
  const text = new TextEncoder().encode(JSON.stringify({ asset: { version: "2.0" }, ...description }));
  const chunks = [
    chunkOf(0x4e4f534a, text, 32),
    ...(buffer.length > 0 ? [chunkOf(0x004e4942, buffer, 0)] : []),
  ];
  const length = 12 + chunks.reduce((sum, chunk) => sum + chunk.length, 0);
  return new Blob([new Uint8Array(new Uint32Array([0x46546c67, 2, length]).buffer), ...chunks]);
}

/** One triangle, with whatever else the description holds. */
export function triangleFile(more: object = {}): Blob {
  const corners = new Uint8Array(trianglePositions.buffer);
  return glbFile(
    {
      ...triangle,
      buffers: [{ byteLength: corners.length }],
      bufferViews: [{ buffer: 0, byteLength: corners.length }],
      ...more,
    },
    corners,
  );
}

/** The same triangle packed the way that models for the web are. */
export function packedTriangleFile(): Blob {
  const packed = packVertices(new Uint8Array(trianglePositions.buffer), 12);
  const name = "EXT_meshopt_compression";
  const packing = { buffer: 0, byteLength: packed.length, byteStride: 12, count: 3, mode: "ATTRIBUTES" };
  return glbFile(
    {
      ...triangle,
      extensionsUsed: [name],
      extensionsRequired: [name],
      buffers: [
        { byteLength: packed.length },
        { byteLength: 36, extensions: { [name]: { fallback: true } } },
      ],
      bufferViews: [{ buffer: 1, byteLength: 36, byteStride: 12, extensions: { [name]: packing } }],
    },
    packed,
  );
}

const trianglePositions = new Float32Array([0, 0, 0, 1, 0, 0.5, 0, 1, 1]);

const triangle = {
  scene: 0,
  scenes: [{ nodes: [0] }],
  nodes: [{ mesh: 0 }],
  meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
  accessors: [{ bufferView: 0, componentType: 5126, count: 3, type: "VEC3", min: [0, 0, 0], max: [1, 1, 1] }],
};

function chunkOf(type: number, bytes: Uint8Array, filler: number): Uint8Array<ArrayBuffer> {
  const length = Math.ceil(bytes.length / 4) * 4;
  const chunk = new Uint8Array(8 + length).fill(filler);
  new Uint32Array(chunk.buffer, 0, 2).set([length, type]);
  chunk.set(bytes, 8);
  return chunk;
}

/** Up to 16 vertices, byte by byte as differences that are written out in full. */
function packVertices(bytes: Uint8Array, stride: number): Uint8Array<ArrayBuffer> {
  const groupSize = 16;
  const packed = [0xa0];
  for (let at = 0; at < stride; at++) {
    packed.push(0xff);
    let last = bytes[at]!;
    for (let vertex = 0; vertex < groupSize; vertex++) {
      const value = bytes[vertex * stride + at] ?? last;
      const step = ((value - last) << 24) >> 24;
      packed.push(((step << 1) ^ (step >> 7)) & 0xff);
      last = value;
    }
  }
  return Uint8Array.from([
    ...packed,
    ...Array.from({ length: 32 - stride }, () => 0),
    ...bytes.subarray(0, stride),
  ]);
}
