/** What an address asks to be done with a file: the segments between "upload/" and the file's name. */

export interface Transformation {
  width?: number;
  height?: number;
  crop?: string;
  blur?: number;
  /** The second of a video that its still shows. */
  startAt?: number;
  /** The format of the answer; "auto" leaves the choice to what the browser takes. */
  format?: string;
  /** Ids of drawings that are laid over the whole picture. */
  overlays: string[];
}

const LARGEST = 4096;

export function readTransformation(segments: readonly string[]): Transformation {
  const result: Transformation = { overlays: [] };
  for (const segment of segments) {
    const components = segment.split(',');
    const overlay = components.find((component) => component.startsWith('l_'));
    // The rest of such a segment says how the drawing lies. It always lies over the whole picture.
    if (overlay) result.overlays.push(overlay.slice(2));
    else components.forEach((component) => read(component, result));
  }
  return result;
}

function read(component: string, result: Transformation): void {
  const [, key, value] = /^([a-z]+)_(.+)$/.exec(component) ?? [];
  const number = Number(value);
  const size = number >= 1 ? Math.min(Math.round(number), LARGEST) : undefined;
  if (key === 'w' && size) result.width = size;
  else if (key === 'h' && size) result.height = size;
  else if (key === 'c') result.crop = value;
  else if (key === 'f') result.format = value;
  else if (key === 'so' && number >= 0) result.startAt = number;
  else if (key === 'e' && value?.startsWith('blur')) result.blur = Number(value.split(':')[1] ?? 100) || undefined;
}
