import { expect, test } from "vitest";
import {
  destinationOf,
  opensOutside,
  type PermissionDetails,
  permitted,
  routeAddress,
} from "./page-address.ts";

const packaged = "app://zumo";
const development = "http://127.0.0.1:5173";

test.each([
  ["app://zumo/?x=1#/files", packaged, "allowed"],
  ["app://zumo/files?path=a#b", packaged, "app route"],
  ["app://zumo/_api/thing", packaged, "nowhere"],
  ["app://frame/dark.html", packaged, "outside"],
  ["app://zumo.evil.example/", packaged, "outside"],
  ["https://zumo/", packaged, "outside"],
  ["javascript:alert(1)", packaged, "outside"],
  ["not an address", packaged, "outside"],
  [`${development}/files`, development, "allowed"],
  ["http://127.0.0.1:5174/", development, "outside"],
  ["app://zumo/", development, "outside"],
])("a page at %s, served from %s, is %s", (address, origin, destination) => {
  expect(destinationOf(address, origin)).toBe(destination);
});

test("a path of the packaged app becomes a fragment, and stays a path on a development server", () => {
  expect(routeAddress("app://zumo/files?path=a%20b#c", packaged)).toBe("app://zumo/#/files?path=a%20b#c");
  expect(routeAddress(`${development}/files`, development)).toBe(`${development}/files`);
});

test("only web and mail addresses leave the app, and those of its own service", () => {
  const addresses = [
    "http://127.0.0.1:4000/sign-in",
    "http://127.0.0.1:4001/sign-in",
    "https://a.example",
    "mailto:a@b.example",
    "http://a.example",
    "file:///etc/passwd",
    "x",
  ];
  expect(addresses.filter((address) => opensOutside(address, "http://127.0.0.1:4000"))).toEqual([
    "http://127.0.0.1:4000/sign-in",
    "https://a.example",
    "mailto:a@b.example",
  ]);
});

const main = { isMainFrame: true };
test.each<[string, PermissionDetails, boolean]>([
  ["media", { ...main, mediaTypes: ["audio"] }, true],
  ["media", { ...main, mediaTypes: ["audio", "video"] }, false],
  ["media", { ...main, mediaTypes: [] }, false],
  ["media", { ...main, mediaType: "audio" }, true],
  ["media", { ...main, mediaType: "video" }, false],
  ["media", { ...main }, false],
  ["notifications", main, true],
  ["notifications", { isMainFrame: false }, false],
  ["fileSystem", { fileAccessType: "writable", isDirectory: false }, true],
  ["fileSystem", { fileAccessType: "readable", isDirectory: false }, false],
  ["fileSystem", { ...main, fileAccessType: "writable", isDirectory: true }, false],
  ["geolocation", main, false],
])("permission %s with %o: %s", (permission, details, granted) => {
  expect(permitted(permission, true, details, false)).toBe(granted);
  expect(permitted(permission, false, details, false)).toBe(false);
});

test.each(["loopback-network", "local-network", "local-network-access"])(
  "%s is the app's own main frame's alone, while the service is there",
  (permission) => {
    expect(permitted(permission, true, main, true)).toBe(true);
    expect(permitted(permission, true, main, false)).toBe(false);
    expect(permitted(permission, true, { isMainFrame: false }, true)).toBe(false);
    expect(permitted(permission, false, main, true)).toBe(false);
  },
);
