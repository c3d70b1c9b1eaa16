/** A mounted disk image that holds a copy of the app. */
export interface DiskImage {
  readonly point: string;
  /** The whole disk, which is what can be detached. */
  readonly disk: string;
  /** How the mount table's line of the volume begins. */
  readonly mounted: string;
  readonly writable: boolean;
}

/** Where a bundle really lies that macOS runs through a read-only view, by the mount table. */
export function translocatedFrom(mountTable: string, bundle: string): string | undefined {
  for (const line of mountTable.split("\n")) {
    const mount = line.slice(0, Math.max(0, line.lastIndexOf(" (nullfs")));
    // Both sides may contain " on " themselves; only the running bundle tells where the point begins.
    for (let at = mount.indexOf(" on "); at >= 0; at = mount.indexOf(" on ", at + 1)) {
      const point = mount.slice(at + 4);
      if (!/\/AppTranslocation\/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(point)) continue;
      if (!bundle.startsWith(`${point}/`)) continue;
      const source = mount.slice(0, at);
      return source.startsWith("/") && source.endsWith(".app") ? source : undefined;
    }
  }
  return undefined;
}

/** The disk image that holds a path, by the list `hdiutil info -plist` prints. */
export function imageHolding(list: string, path: string): DiskImage | undefined {
  return imagesIn(list)
    .flatMap((image) => {
      const disk = wholeDisk(image);
      if (!disk) return [];
      const writable = /<key>writeable<\/key>\s*<true\/>/.test(image);
      const volumes = image.matchAll(
        /<key>dev-entry<\/key>\s*<string>([^<]*)<\/string>\s*<key>mount-point<\/key>\s*<string>([^<]*)<\/string>/g,
      );
      return [...volumes].map(([, entry, encoded]) => {
        const point = decoded(encoded!);
        return { point, disk, mounted: `${decoded(entry!)} on ${point} (`, writable };
      });
    })
    .filter(({ point }) => path === point || path.startsWith(`${point}/`))
    .toSorted((left, right) => right.point.length - left.point.length)[0];
}

/**
 * The disk of an image. Its volumes may lie on another, which the system makes of one of its partitions and which goes
 * with it.
 */
function wholeDisk(image: string): string | undefined {
  const disk = String.raw`<key>dev-entry</key>\s*<string>(/dev/disk\d+)</string>`;
  const partitioned = new RegExp(String.raw`_partition_scheme</string>\s*${disk}`).exec(image);
  return (partitioned ?? new RegExp(disk).exec(image))?.[1];
}

/** The dictionaries that describe one image each: those that open right inside the outermost one. */
function imagesIn(list: string): readonly string[] {
  const images: string[] = [];
  let depth = 0;
  let start = 0;
  for (const { 0: tag, index } of list.matchAll(/<\/?dict>/g)) {
    if (tag === "<dict>") {
      depth += 1;
      if (depth === 2) start = index;
    } else {
      if (depth === 2) images.push(list.slice(start, index));
      depth -= 1;
    }
  }
  return images;
}

const entities: Readonly<Record<string, string>> = { lt: "<", gt: ">", quot: '"', apos: "'", amp: "&" };

function decoded(text: string): string {
  return text.replace(/&(lt|gt|quot|apos|amp);/g, (_, name: string) => entities[name]!);
}
