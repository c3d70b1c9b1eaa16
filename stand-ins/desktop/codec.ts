// Carries what a structured clone carries between Node and pages:
// the length of the JSON text, the text, then the bytes of every buffer in it.

type Plain = string | number | boolean | null | readonly Plain[] | { readonly [key: string]: Plain };

/**
 * Used in both directions: encoding checks that a view's class name is a key here, decoding looks
 * up the constructor by it.
 */
const arrays = {
  Int8Array,
  Uint8Array,
  Uint8ClampedArray,
  Int16Array,
  Uint16Array,
  Int32Array,
  Uint32Array,
  Float32Array,
  Float64Array,
  BigInt64Array,
  BigUint64Array,
};
type ArrayName = keyof typeof arrays;

const errors = { Error, EvalError, RangeError, ReferenceError, SyntaxError, TypeError, URIError };

/**
 * flatten fills buffers as it goes, so the text has to be made before the size is summed. For new
 * Uint8Array([1, 2]) the text takes 42 bytes, so the message has 4 + 42 + 2 = 48.
 */
export function encode(value: unknown): Uint8Array<ArrayBuffer> {
  const buffers: Uint8Array[] = [];
  const text = new TextEncoder().encode(JSON.stringify(flatten(value, buffers)));
  const size = buffers.reduce((sum, buffer) => sum + buffer.length, 4 + text.length);
  const bytes = new Uint8Array(size);
  new DataView(bytes.buffer).setUint32(0, text.length);
  bytes.set(text, 4);
  let at = 4 + text.length;
  for (const buffer of buffers) {
    bytes.set(buffer, at);
    at += buffer.length;
  }
  return bytes;
}

export function decode(bytes: Uint8Array): unknown {
  // The message may be a view into a larger buffer, so byteOffset is needed to find its start.
  const textLength = new DataView(bytes.buffer, bytes.byteOffset).getUint32(0);
  let at = 4 + textLength;
  // Each call moves on by the length it took, so restore must meet the buffers in the order in
  // which flatten set them aside. The copy starts at offset 0, as arrays with wider elements need
  // an aligned start.
  const take = (length: number) => new Uint8Array(bytes.subarray(at, (at += length))).buffer;
  return restore(JSON.parse(new TextDecoder().decode(bytes.subarray(4, 4 + textLength))) as Plain, take);
}

/**
 * What JSON can't say becomes an object with the key "$"; buffers are set aside in order. Big integers are in every
 * message, so they are texts, which reads faster: "$n" and the number. Any other text that begins with "$" gets "$s".
 */
function flatten(value: unknown, buffers: Uint8Array[]): Plain {
  switch (typeof value) {
    case "string":
      return value.startsWith("$") ? `$s${value}` : value;
    case "boolean":
      return value;
    case "number":
      // JSON would turn NaN and the infinities into null, and -0 into 0.
      return Number.isFinite(value) && !Object.is(value, -0)
        ? value
        : { $: "number", value: Object.is(value, -0) ? "-0" : String(value) };
    case "bigint":
      return `$n${value}`;
    case "undefined":
      return { $: "undefined" };
    case "object":
      return value === null ? null : flattenObject(value, buffers);
    default:
      throw new DOMException(`${typeof value} could not be cloned.`, "DataCloneError");
  }
}

function flattenObject(value: object, buffers: Uint8Array[]): Plain {
  const inner = (one: unknown) => flatten(one, buffers);
  if (Array.isArray(value)) return value.map(inner);
  if (value instanceof ArrayBuffer) {
    buffers.push(new Uint8Array(value));
    return { $: "buffer", size: value.byteLength };
  }
  if (ArrayBuffer.isView(value)) {
    // Only the part that the view covers is carried: subarray(1) of three bytes sends two. Size
    // counts bytes, not elements, so a Uint16Array of two has size 4.
    buffers.push(new Uint8Array(value.buffer, value.byteOffset, value.byteLength));
    // Node's own Buffer arrives elsewhere as the plain array it extends.
    const name = value.constructor.name in arrays ? value.constructor.name : "Uint8Array";
    return { $: "array", name, size: value.byteLength };
  }
  if (value instanceof Date) return { $: "date", value: value.getTime() };
  if (value instanceof Map) return { $: "map", entries: [...value].map(inner) };
  if (value instanceof Set) return { $: "set", values: [...value].map(inner) };
  if (value instanceof Error)
    return { $: "error", name: value.name, message: value.message, stack: value.stack ?? "" };
  const flat: Record<string, Plain> = {};
  for (const key of Object.keys(value)) flat[key] = flatten((value as Record<string, unknown>)[key], buffers);
  // An object with a "$" key of its own would pass for a mark, so it travels as a list of entries:
  // { $: "x" } becomes { $: "object", entries: [["$", "x"]] }.
  return "$" in flat ? { $: "object", entries: Object.entries(flat) } : flat;
}

/**
 * Drops the two characters of the mark: "$n12" gives 12n, and "$s$n5" gives the text "$n5" again.
 */
function restoreText(flat: string): string | bigint {
  const value = flat.slice(2);
  return flat.startsWith("$n") ? BigInt(value) : value;
}

function restore(flat: Plain, take: (length: number) => ArrayBuffer): unknown {
  if (typeof flat === "string") return flat.startsWith("$") ? restoreText(flat) : flat;
  if (flat === null || typeof flat !== "object") return flat;
  const inner = (one: Plain) => restore(one, take);
  if (Array.isArray(flat)) return flat.map(inner);
  const record = flat as Record<string, Plain>;
  switch (record["$"]) {
    case undefined:
      // Nobody else holds what was just parsed.
      for (const key in record) {
        const part = record[key]!;
        const whole = restore(part, take);
        // Parts without marks come back as they are, so only replaced ones are written. A key
        // whose value is undefined stays in the object.
        if (whole !== part) record[key] = whole as Plain;
      }
      return record;
    case "number":
      return Number(record["value"]);
    case "undefined":
      return undefined;
    case "buffer":
      return take(record["size"] as number);
    case "array":
      return new arrays[record["name"] as ArrayName](take(record["size"] as number));
    case "date":
      return new Date(record["value"] as number);
    case "map":
      return new Map(inner(record["entries"]!) as [unknown, unknown][]);
    case "set":
      return new Set(inner(record["values"]!) as unknown[]);
    case "error": {
      const { name, message, stack } = record as Record<string, string>;
      // An error whose name isn't in the list arrives as a plain Error, with its message and stack
      // kept.
      const Kind = errors[name as keyof typeof errors] ?? Error;
      return Object.assign(new Kind(message), { stack });
    }
    case "object":
      return Object.fromEntries(
        (record["entries"] as [string, Plain][]).map(([key, one]) => [key, inner(one)]),
      );
    default:
      throw new Error(`unknown mark ${JSON.stringify(record["$"])}`);
  }
}
