/** A canvas for simple drawings that makes an SVG of them. */
import type { MarkupContext } from '@media/vision/analysis/markup';
import { escapeMarkup } from '@helpers/escape-markup';

/**
 * Each drawing call adds an element with the styles set at that moment; changing a style later
 * leaves earlier elements as they are. Elements drawn later cover earlier ones, as on a canvas.
 */
export class SvgContext implements MarkupContext {
  fillStyle = 'black';
  strokeStyle = 'black';
  font = '10px Arial';
  lineWidth = 1;
  /**
   * Grows until `beginPath` empties it; `fill` leaves it as it is. Moving to 1, 2, a line to 3, 4
   * and closing give "M1 2L3 4Z".
   */
  private path = '';
  private readonly parts: string[] = [];

  beginPath(): void {
    this.path = '';
  }
  moveTo(x: number, y: number): void {
    this.path += `M${x} ${y}`;
  }
  lineTo(x: number, y: number): void {
    this.path += `L${x} ${y}`;
  }
  closePath(): void {
    this.path += 'Z';
  }
  fill(): void {
    this.parts.push(`<path d="${this.path}" fill="${this.fillStyle}"/>`);
  }
  fillRect(x: number, y: number, width: number, height: number): void {
    this.rectangle(x, y, width, height, `fill="${this.fillStyle}"`);
  }
  strokeRect(x: number, y: number, width: number, height: number): void {
    this.rectangle(x, y, width, height, this.line);
  }
  fillText(text: string, x: number, y: number): void {
    this.text(text, x, y, `fill="${this.fillStyle}"`);
  }
  strokeText(text: string, x: number, y: number): void {
    this.text(text, x, y, this.line);
  }

  toSvg(width: number, height: number): string {
    return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${this.parts.join('')}</svg>`;
  }

  private get line(): string {
    // Without `fill="none"`, SVG would fill the shape with black and hide what is below the frame.
    return `fill="none" stroke="${this.strokeStyle}" stroke-width="${this.lineWidth}"`;
  }
  private rectangle(x: number, y: number, width: number, height: number, look: string): void {
    this.parts.push(`<rect x="${x}" y="${y}" width="${width}" height="${height}" ${look}/>`);
  }
  private text(text: string, x: number, y: number, look: string): void {
    // The font must be a size followed by a family of one word, such as "10px Arial"; further
    // words are dropped.
    const [size = '10px', family = 'Arial'] = this.font.split(' ');
    // Escaped, since a "<" or "&" in a name would otherwise break the SVG.
    this.parts.push(`<text x="${x}" y="${y}" font-size="${size}" font-family="${family}" ${look}>${escapeMarkup(text)}</text>`);
  }
}
