interface Size {
  readonly width: number;
  readonly height: number;
}

const headBytes = 256 * 1024;
/** The names of the boxes, "ispe" and "irot", as numbers. */
const sizeBox = 0x69737065;
const turnBox = 0x69726f74;

/** Reads how large a picture is that this computer can't decode. */
export async function probeHeicSize(file: File): Promise<Size | undefined> {
  if (!/^image\/hei[cf]/.test(file.type)) return undefined;
  const head = new DataView(await file.slice(0, headBytes).arrayBuffer());
  let largest: Size | undefined;
  let isTurned: boolean | undefined;
  for (let at = 0; at + 16 <= head.byteLength; at++) {
    const box = head.getUint32(at);
    if (box === sizeBox) {
      const size = { width: head.getUint32(at + 8), height: head.getUint32(at + 12) };
      if (!largest || size.width * size.height > largest.width * largest.height) largest = size;
    } else if (box === turnBox) isTurned ??= (head.getUint8(at + 4) & 1) === 1;
  }
  return largest && isTurned ? { width: largest.height, height: largest.width } : largest;
}
