/** The kinds of kits, and the parts that their assets play, in the order in which they are shown. */
const kitKinds = {
  character: ["turnaround", "face", "outfit", "expression", "pose", "voice"],
  product: ["packshot", "angle", "label", "logo", "model", "material"],
  brand: ["logo", "example", "font", "palette", "guidelines", "tone", "endcard"],
  prop: ["turnaround", "detail", "model"],
  environment: ["establishing", "plate", "detail", "map", "model"],
  style: ["frame", "palette", "lut"],
  scene: ["storyboard", "frame", "previz", "layout"],
  voice: ["sample", "settings"],
  sound: ["music", "sfx", "stem"],
  template: ["layout", "safe_zone", "endcard", "caption_style", "font"],
  material: ["swatch", "map", "shader"],
  world: ["bible", "map"],
  other: [],
} as const satisfies Readonly<Record<string, readonly string[]>>;

export type KitKind = keyof typeof kitKinds;

/** Roles whose label is not just their own name. */
const roleLabels = new Map(
  Object.entries({
    outfit: "Outfits",
    expression: "Expressions",
    pose: "Poses",
    packshot: "Packshots",
    angle: "Angles",
    logo: "Logos",
    detail: "Details",
    material: "Materials",
    example: "Examples",
    font: "Fonts",
    endcard: "End card",
    establishing: "Establishing shots",
    plate: "Plates",
    map: "Maps",
    frame: "Frames",
    lut: "LUTs",
    sample: "Samples",
    sfx: "Sound effects",
    stem: "Stems",
    swatch: "Swatches",
    shader: "Shaders",
  }),
);

export function isKitKind(kind: string): kind is KitKind {
  return Object.hasOwn(kitKinds, kind);
}

/** The roles of a kind, the first first; none for a kind that nobody knows. */
export function kitRoles(kind: string): readonly string[] {
  return isKitKind(kind) ? kitKinds[kind] : [];
}

export function kitKindLabel(kind: string): string {
  return isKitKind(kind) && kind !== "other" ? `${capitalized(kind)} kit` : "Kit";
}

export function kitRoleLabel(role: string): string {
  return roleLabels.get(role) ?? capitalized(role).replaceAll("_", " ");
}

function capitalized(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}
