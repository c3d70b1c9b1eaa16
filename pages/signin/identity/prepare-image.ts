/*
 * Checks a chosen file, decodes it, and draws it onto a canvas of at most 512 pixels a side, whose
 * PNG bytes are returned. Type and size come first, so a file refused for them is never decoded.
 */
import { WordedError } from "~/pages/api/errors.ts";

const longestSide = 512;
const largestBytes = 10 * 1024 * 1024;
const types: ReadonlySet<string> = new Set(["image/png", "image/jpeg", "image/webp"]);

export class IdentityImageError extends WordedError {}

/** Makes a small PNG of the picture that a person chose for themselves or their organization. */
export async function prepareIdentityImage(file: File): Promise<Uint8Array<ArrayBuffer>> {
  if (!types.has(file.type)) throw new IdentityImageError("Choose a PNG, JPEG, or WebP image.");
  if (file.size > largestBytes) throw new IdentityImageError("Choose an image smaller than 10 MB.");
  const image = await createImageBitmap(file).catch(() => {
    throw new IdentityImageError("This image couldn’t be read. Choose another one.");
  });
  try {
    // Never enlarges: 300 × 200 stays as it is, while 4000 × 3000 is scaled by 0.128 to 512 × 384.
    const scale = Math.min(1, longestSide / Math.max(image.width, image.height));
    const canvas = document.createElement("canvas");
    canvas.width = Math.max(1, Math.round(image.width * scale));
    // A very thin side would round to 0, and a canvas without pixels gives no blob.
    canvas.height = Math.max(1, Math.round(image.height * scale));
    const context = canvas.getContext("2d");
    if (!context) throw new IdentityImageError("This browser cannot prepare the image.");
    context.drawImage(image, 0, 0, canvas.width, canvas.height);
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, "image/png"));
    if (!png) throw new IdentityImageError("Could not prepare the image.");
    return new Uint8Array(await png.arrayBuffer());
  } finally {
    // Frees the decoded pixels at once, also when a step above has thrown.
    image.close();
  }
}
