/** What the pages need of the augmented-reality view: a plane that is tracked through the camera, and figures on it. */

/** In plane units, x to the right and y upwards. One unit is the distance of the device from the plane when tracking began. */
export interface PlanePoint {
  readonly x: number;
  readonly y: number;
}

interface Placed extends PlanePoint {
  /** The name of the figure. When it is shown again unchanged, the scene leaves it alone. */
  key: string;
  opacity?: number;
  /** Figures on higher layers cover those on lower ones; 0 without this. */
  layer?: number;
  /** The recognised target on which the figure stands, instead of the plane. */
  target?: string;
}

/** A figure around its point. Lengths, such as a circle's radius, are in plane units. */
export type Figure = Placed &
  (
    | { kind: 'circle'; radius: number; colour: string; isDraggable?: boolean }
    | { kind: 'picture'; source: string; width: number; height: number }
    /** The content of an SVG, stretched to width and height. `angle` turns it to the left, in degrees. */
    | { kind: 'drawing'; svg: string; viewBox: string; width: number; height: number; angle?: number }
    /** A translucent box, through which the product in it can be seen. */
    | { kind: 'box'; width: number; height: number; depth: number; colour: string }
  );

/** A circle that the user drags. The scene moves and highlights it; the page decides with `show` where it stays. */
export interface Drag {
  key: string;
  phase: 'start' | 'move' | 'end';
  point: PlanePoint;
}

export interface TargetOptions {
  /** How many targets are tracked at the same time. */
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
  /** The distance of the device from the plane when it is fixed, which scales all lengths. 1 unless a page changes it. */
  deviceHeight: number;
  /** Fixes the plane in front of the device, with its middle at (0, 0). False when that is not possible now. */
  start(): boolean;
  /** Stops tracking the plane: figures are shown in front of the device again. */
  stop(): void;
  /** Called when `state` or `canStart` has changed. */
  onChange(listener: () => void): void;
  /** Called with each tap of the user on the fixed plane. */
  onTap(listener: (point: PlanePoint) => void): void;
  /** The point of the plane behind a place of the screen, in pixels; nothing where the plane is not. `onTap` is not called for it. */
  tapAt(x: number, y: number): Promise<PlanePoint | undefined>;
  onDrag(listener: (drag: Drag) => void): void;
  /** Shows exactly these figures: adds new ones, and removes those that are missing. */
  show(figures: readonly Figure[]): void;
  /** Starts to look for the targets of a collection. Fails when the collection cannot be read. */
  targets(collection: string, options: TargetOptions): Promise<void>;
}
