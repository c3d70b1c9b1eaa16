import { beforeEach, expect, test, vi } from "vitest";
import type { DecodedPicture } from "./decode-picture.ts";
import {
  createLocalPicture,
  findLocalPicture,
  getLocalPicture,
  keepLocalPicture,
  markLocalPictureReplaced,
  releaseLocalPicture,
  updateLocalPicture,
  viewLocalPicture,
} from "./local-pictures.ts";

const revoked = vi.fn();
beforeEach(() => {
  revoked.mockClear();
  vi.spyOn(URL, "revokeObjectURL").mockImplementation(revoked);
});

const file = new File([], "a.png");

/** A decoder that ends when told. */
function decoder(url: string) {
  let finish: (picture: DecodedPicture | undefined) => void = () => undefined;
  const decode = vi.fn(() => new Promise<DecodedPicture | undefined>((resolve) => (finish = resolve)));
  return { decode, finish: () => finish({ url, width: 3, height: 2 }) };
}

const settled = () => new Promise((resolve) => setTimeout(resolve));

test("pictures are decoded one after another, and not at all once nobody wants them", async () => {
  const [one, two, three] = [decoder("one"), decoder("two"), decoder("three")];
  const ids = [one, two, three].map(({ decode }) => createLocalPicture(file, decode));
  await settled();
  expect(two.decode).not.toHaveBeenCalled();
  releaseLocalPicture(ids[1]!);
  one.finish();
  await settled();
  expect(getLocalPicture(ids[0]!)).toMatchObject({ state: "ready", url: "one" });
  expect(two.decode).not.toHaveBeenCalled();
  expect(three.decode).toHaveBeenCalledOnce();

  // Given up while it is decoded
  releaseLocalPicture(ids[2]!);
  three.finish();
  await settled();
  releaseLocalPicture(ids[0]!);
  expect(revoked.mock.calls).toEqual([["three"], ["one"]]);
});

test("a kept picture stays until the service's own was seen in its place", async () => {
  const { decode, finish } = decoder("kept");
  const id = createLocalPicture(file, decode);
  await settled();
  finish();
  await settled();
  const place = { repositoryId: "r", path: "/a.png", admissionId: "1" };
  updateLocalPicture(id, place);
  keepLocalPicture(id);
  releaseLocalPicture(id);
  expect(findLocalPicture(place)?.url).toBe("kept");
  expect(findLocalPicture({ ...place, admissionId: "2" })).toBeUndefined();

  const leave = viewLocalPicture(id);
  markLocalPictureReplaced(id);
  expect(revoked).not.toHaveBeenCalled();
  leave();
  expect(revoked.mock.calls).toEqual([["kept"]]);
  expect(findLocalPicture(place)).toBeUndefined();
});
