/** Demo pictures are drawn when they are asked for. Their names say what they show: "drawn-product-mug-7577ff". */
import { logo } from './logo';
import { portrait } from './portrait';
import { product } from './product';
import { delivery, display, pen, shelf, signature, spotlight, team } from './scenes';
import { storefront } from './storefront';

const DRAWINGS = {
  logo,
  portrait,
  product,
  storefront,
  shelf,
  display,
  team,
  delivery,
  spotlight,
  pen,
  signature,
} satisfies Record<string, (first: string, second: string) => string>;
export type DrawingKind = keyof typeof DRAWINGS;

const NAME = /^drawn-([a-z]+)-([a-z0-9]{0,12})-([a-z0-9]{1,24})$/;

export function drawingName(kind: DrawingKind, first: string, second: string): string {
  return `drawn-${kind}-${first}-${second}`;
}

/** Draws the SVG that a name asks for; nothing when there is no such drawing. */
export function drawNamed(name: string): string | undefined {
  const [, kind, first, second] = NAME.exec(name) ?? [];
  return kind && Object.hasOwn(DRAWINGS, kind) ? DRAWINGS[kind as DrawingKind](first!, second!) : undefined;
}
