/** The package's own types need those of Node. */
declare module 'utif2' {
  type Page = Record<string, unknown>;
  export function decode(file: ArrayBuffer): Page[];
  export function decodeImage(file: ArrayBuffer, page: Page): void;
  export function toRGBA8(page: Page): Uint8Array;
  export function encodeImage(pixels: Uint8Array, width: number, height: number): ArrayBuffer;
}
