/** Small helpers that all drawings share. They write no text: fonts differ from machine to machine. */

export function drawing(width: number, height: number, content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${content}</svg>`;
}

/** A backdrop that runs from one colour to another, top to bottom. It is the same each time, so that its sizes are made once. */
export function backdrop(width: number, height: number, from: string, to: string): string {
  const id = `backdrop${from}${to}`.replaceAll('#', '-');
  return `<linearGradient id="${id}" x1="0" y1="0" x2=".3" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>
<rect width="${width}" height="${height}" fill="url(#${id})"/>`;
}

/** Mixes a colour with white (amount above 0) or with a dark blue (below 0). */
export function tint(colour: string, amount: number): string {
  const target = amount > 0 ? [255, 255, 255] : [26, 26, 46];
  const part = Math.abs(amount);
  const channels = [1, 3, 5].map((at, index) => {
    const value = parseInt(colour.slice(at, at + 2), 16);
    return Math.round(value + (target[index]! - value) * part)
      .toString(16)
      .padStart(2, '0');
  });
  return `#${channels.join('')}`;
}

/** Colours stand in addresses without their "#". */
export function hexColour(word: string): string {
  return /^[0-9a-f]{6}$/.test(word) ? `#${word}` : '#7577ff';
}
