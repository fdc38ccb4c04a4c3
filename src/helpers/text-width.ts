let pen: CanvasRenderingContext2D | null | undefined;

/** How wide a text is drawn, in pixels, in a font such as "700 14px Lato". */
export function textWidth(text: string, font: string): number {
  pen ??= document.createElement('canvas').getContext('2d');
  if (!pen) return 0;
  pen.font = font;
  return pen.measureText(text).width;
}
