import { Vector3 } from "three";

const azimuths = 16;
const room = 1.22;

/**
 * How far a camera must stand from what it turns around to keep all points in sight the whole way round. The points
 * are relative to that centre; `phi` is the camera's angle from the vertical, the tangents are those of half the
 * fields of view.
 */
export function fitCameraDistance(
  points: readonly Vector3[],
  phi: number,
  verticalTangent: number,
  horizontalTangent: number,
): number {
  const up = new Vector3(0, 1, 0);
  const [towards, right, above] = [new Vector3(), new Vector3(), new Vector3()];
  let distance = 0;
  for (let step = 0; step < azimuths; step++) {
    towards.setFromSphericalCoords(1, phi, (step / azimuths) * 2 * Math.PI);
    right.crossVectors(up, towards).normalize();
    above.crossVectors(towards, right);
    for (const point of points) {
      const depth = point.dot(towards);
      distance = Math.max(
        distance,
        depth + Math.abs(point.dot(right)) / horizontalTangent,
        depth + Math.abs(point.dot(above)) / verticalTangent,
      );
    }
  }
  return distance * room;
}
