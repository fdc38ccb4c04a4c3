/** The simulated device: where it is in front of the plane, and which point of the plane is seen where on the screen. */
import type { PlanePoint } from './scene';

/** The pixels of a plane unit that is seen from one unit away. */
export const UNIT = 500;
/** In degrees: how far the device can turn. */
const FARTHEST_TURN = 50;
const [NEAREST, FARTHEST] = [0.4, 4];

const between = (value: number, least: number, most: number): number => Math.min(most, Math.max(least, value));

export class Camera {
  /** The point of the plane in the middle of the screen. */
  x = 0;
  y = 0;
  distance = 1;
  /** How far the device is turned to the right and upwards, in degrees. */
  turn = { x: 0, y: 0 };

  turnBy(x: number, y: number): void {
    this.turn = {
      x: between(this.turn.x + x, -FARTHEST_TURN, FARTHEST_TURN),
      y: between(this.turn.y + y, -FARTHEST_TURN, FARTHEST_TURN),
    };
  }

  approach(factor: number): void {
    this.distance = between(this.distance * factor, NEAREST, FARTHEST);
  }

  /** The position of the plane as the eye sees it, which is `UNIT` pixels in front of the middle of the screen. */
  matrix(): DOMMatrix {
    return new DOMMatrix()
      .translate(0, 0, (1 - this.distance) * UNIT)
      .rotateAxisAngle(1, 0, 0, this.turn.y)
      .rotateAxisAngle(0, 1, 0, -this.turn.x)
      .translate(-this.x * UNIT, this.y * UNIT);
  }

  /** The point of the plane behind a place on the screen, given in pixels from its middle; nothing where the plane is not. */
  pointAt(left: number, top: number): PlanePoint | undefined {
    const back = this.matrix().inverse();
    const eye = back.transformPoint({ x: 0, y: 0, z: UNIT });
    const seen = back.transformPoint({ x: left, y: top, z: 0 });
    const times = eye.z / (eye.z - seen.z);
    if (!(times > 0 && Number.isFinite(times))) return undefined;
    return { x: (eye.x + times * (seen.x - eye.x)) / UNIT, y: -(eye.y + times * (seen.y - eye.y)) / UNIT };
  }

  /** Where on the screen a point of the plane is seen, in pixels from the middle; nothing for a point behind the eye. */
  placeOf({ x, y }: PlanePoint): { left: number; top: number } | undefined {
    const place = this.matrix().transformPoint({ x: x * UNIT, y: -y * UNIT });
    const nearness = UNIT / (UNIT - place.z);
    return nearness > 0 ? { left: place.x * nearness, top: place.y * nearness } : undefined;
  }
}
