/** What the pages of the augmented-reality view ask of it: a plane that is followed through the camera, and what shows on it. */

/** In plane units, x to the right and y upwards. One unit is how far the device was from the plane when following began. */
export interface PlanePoint {
  readonly x: number;
  readonly y: number;
}

interface Placed extends PlanePoint {
  /** Names the figure: what comes again under its name, unchanged, is left alone. */
  key: string;
  opacity?: number;
  /** Higher ones cover lower ones; 0 if not given. */
  layer?: number;
  /** The recognised thing on which it stands, in the place of the plane. */
  target?: string;
}

/** A drawable around its point. Lengths are in plane units, also a circle's radius. */
export type Figure = Placed &
  (
    | { kind: 'circle'; radius: number; colour: string; isDraggable?: boolean }
    | { kind: 'picture'; source: string; width: number; height: number }
    /** The content of an SVG, stretched over width and height. Turned to the left by the angle, in degrees. */
    | { kind: 'drawing'; svg: string; viewBox: string; width: number; height: number; angle?: number }
    /** Translucent, so that the thing in it can be seen. */
    | { kind: 'box'; width: number; height: number; depth: number; colour: string }
  );

/** A circle that follows the finger. The scene moves it and makes it stand out; where it stays, the page says with `show`. */
export interface Drag {
  key: string;
  phase: 'start' | 'move' | 'end';
  point: PlanePoint;
}

export interface TargetOptions {
  /** How many are followed at once. */
  most: number;
  onFound: (name: string) => void;
  onLost: (name: string) => void;
}

/** "initializing" until the plane is fixed, "lost" while it is out of sight. */
export type SceneState = 'initializing' | 'tracking' | 'lost';

export interface Scene {
  readonly state: SceneState;
  /** Whether the plane can be fixed now. */
  readonly canStart: boolean;
  /** How far the device is from the plane when it is fixed: the measure of all lengths. 1 if nobody changes it. */
  deviceHeight: number;
  /** Fixes the plane in front of the device; its middle is (0, 0). Answers false when that is not possible now. */
  start(): boolean;
  /** Lets the plane go: figures are in front of the device again. */
  stop(): void;
  /** Called when `state` or `canStart` has changed. */
  onChange(listener: () => void): void;
  /** Called with each tap of the user on the fixed plane. */
  onTap(listener: (point: PlanePoint) => void): void;
  /** The point of the plane behind a place of the screen, in pixels; nothing where the plane is not. `onTap` does not hear of it. */
  tapAt(x: number, y: number): Promise<PlanePoint | undefined>;
  onDrag(listener: (drag: Drag) => void): void;
  /** Shows exactly these: makes what is new and takes away what is missing. */
  show(figures: readonly Figure[]): void;
  /** Looks for the things of a collection from now on. Fails when it cannot be read. */
  targets(collection: string, options: TargetOptions): Promise<void>;
}
