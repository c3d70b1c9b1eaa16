/** Writes a minidump piece by piece; every piece answers the offset it was put at. */
export function minidumpWriter() {
  const bytes = Buffer.alloc(64 * 1024);
  let end = 32;
  const streams: { type: number; size: number; rva: number }[] = [];
  const put = (data: Buffer) => {
    const rva = end;
    data.copy(bytes, rva);
    end += data.length;
    return rva;
  };
  const text = (value: string, encoding: "utf16le" | "utf8" = "utf16le") => {
    const data = Buffer.from(value, encoding);
    return put(Buffer.concat([u32(data.length), data]));
  };
  return {
    put,
    text,
    stream: (type: number, ...parts: Buffer[]) => {
      const data = Buffer.concat(parts);
      const rva = put(data);
      streams.push({ type, size: data.length, rva });
      return rva;
    },
    finish: () => {
      const directory = put(Buffer.concat(streams.map(({ type, size, rva }) => u32(type, size, rva))));
      Buffer.concat([u32(0x504d444d, 0, streams.length, directory)]).copy(bytes);
      return bytes.subarray(0, end);
    },
  };
}

export const u32 = (...values: readonly number[]) => {
  const bytes = Buffer.alloc(values.length * 4);
  values.forEach((value, index) => bytes.writeUInt32LE(value, index * 4));
  return bytes;
};
export const u64 = (...values: readonly bigint[]) => {
  const bytes = Buffer.alloc(values.length * 8);
  values.forEach((value, index) => bytes.writeBigUInt64LE(value, index * 8));
  return bytes;
};
