const addresses = import.meta.glob<string>("../../../packages/samples/files/*", {
  eager: true,
  query: "?url",
  import: "default",
});

/** Where a page finds one of the sample files. */
export function sampleFileAddress(name: string): string {
  return new URL(addresses[`../../../packages/samples/files/${name}`] ?? "", location.href).href;
}
