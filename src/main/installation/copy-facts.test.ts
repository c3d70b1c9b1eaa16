/*
 * Runs the two parsers of macOS tool output on text made up here, so no disk is mounted. A mount
 * table goes through translocatedFrom, which must give back the real path of a translocated bundle
 * or nothing; a property list goes through imageHolding, which must pick one image for a path.
 */
import { expect, test } from "vitest";
import { imageHolding, translocatedFrom } from "./copy-facts.ts";

const point = "/private/var/folders/x/AppTranslocation/0A1B2C3D-0000-4000-8000-00000000000A";

test.each([
  ["/Users/ada/Downloads/Zumo.app", "/Users/ada/Downloads/Zumo.app"],
  ["/Users/ada/on the way on time/Zumo.app", "/Users/ada/on the way on time/Zumo.app"],
  ["/Users/ada/plan (nullfs) on me/Zumo.app", "/Users/ada/plan (nullfs) on me/Zumo.app"],
  ["Users/ada/Zumo.app", undefined],
  ["/Users/ada/Documents", undefined],
])("the source %s of a translocated bundle is found", (source, found) => {
  // The middle line's point differs only in its first four digits and must be passed over. A line
  // is cut at its last " (nullfs", which leaves "plan (nullfs) on me" whole.
  const table = [
    "/dev/disk3s1 on / (apfs, local)",
    `/Users/eve/Zumo.app on ${point.replace("0A1B", "FFFF")} (nullfs, local)`,
    `${source} on ${point} (nullfs, local, nodev, nosuid, read-only, mounted by ada)`,
  ].join("\n");
  expect(translocatedFrom(table, `${point}/d/Zumo.app`)).toBe(found);
});

const image = (disk: string, mountPoint: string, writable = false) => `<dict>
  <key>image-path</key><string>/Users/ada/Zumo.dmg</string>
  <key>system-entities</key><array>
    <dict><key>dev-entry</key><string>${disk}</string></dict>
    <dict><key>content-hint</key><string>Apple_HFS</string><key>dev-entry</key><string>${disk}s1</string>
      <key>mount-point</key><string>${mountPoint}</string></dict>
  </array>
  <key>writeable</key><${writable ? "true" : "false"}/>
</dict>`;

test("the image with the nearest mount point holds a path, its name read as it is written on disk", () => {
  const list = `<plist><dict><key>images</key><array>
    ${image("/dev/disk4", "/Volumes/Zumo", true)}
    ${image("/dev/disk5", "/Volumes/Zumo/Ada &amp;amp; $(touch x)")}
  </array></dict></plist>`;
  expect(imageHolding(list, "/Volumes/Zumo/Zumo.app")).toMatchObject({ disk: "/dev/disk4", writable: true });
  // This path lies under both mount points, and the longer one wins. The name is decoded just
  // once: a second pass would leave a bare ampersand and so another path.
  expect(imageHolding(list, "/Volumes/Zumo/Ada &amp; $(touch x)/Zumo.app")).toEqual({
    point: "/Volumes/Zumo/Ada &amp; $(touch x)",
    disk: "/dev/disk5",
    mounted: "/dev/disk5s1 on /Volumes/Zumo/Ada &amp; $(touch x) (",
    writable: false,
  });
  // A shared prefix isn't enough: no slash follows /Volumes/Zumo here.
  expect(imageHolding(list, "/Volumes/Zumo 2/Zumo.app")).toBeUndefined();
});
