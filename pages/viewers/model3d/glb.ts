const headerBytes = 20;
/** "glTF", read as a little-endian number. */
const glbMagic = 0x46546c67;

/** Whether a file is a GLB whose geometry is packed with meshopt. */
export function isMeshoptGlb(bytes: Uint8Array): boolean {
  if (bytes.length < headerBytes) return false;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  if (view.getUint32(0, true) !== glbMagic) return false;
  const text = new TextDecoder().decode(bytes.subarray(headerBytes, headerBytes + view.getUint32(12, true)));
  return text.includes("EXT_meshopt_compression");
}
