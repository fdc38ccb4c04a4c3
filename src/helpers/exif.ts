/** The notes that cameras write into JPEGs: how to turn the picture, when it was taken … */
const JPEG = 0xffd8;
const APP1 = 0xffe1;
const EXIF = 0x45786966;
const LITTLE_ENDIAN = 0x4949;
const ORIENTATION = 0x0112;
const UPRIGHT = 1;
const ENTRY_SIZE = 12;
const LONGEST_SEGMENT = 0xffff;

/** Removes the note on how to turn a JPEG, in place; all other bytes stay. */
export function clearExifOrientation(bytes: ArrayBuffer): ArrayBuffer {
  const view = new DataView(bytes);
  try {
    const entry = findOrientation(view);
    if (entry) view.setUint16(entry.value, UPRIGHT, entry.littleEndian);
  } catch {
    // The file is damaged, and shorter than its own tables say: there is nothing to remove.
  }
  return bytes;
}

/** Where the part with the notes begins. */
function findExif(view: DataView): number | undefined {
  if (view.getUint16(0) !== JPEG) return undefined;
  let offset = 2;
  while (view.getUint16(offset) !== APP1 || view.getUint32(offset + 4) !== EXIF) {
    if (view.getUint8(offset) !== 0xff) return undefined;
    offset += 2 + view.getUint16(offset + 2);
  }
  return offset;
}

/** The notes of a JPEG, as `withExif` takes them. */
export function exifOf(bytes: ArrayBuffer): Uint8Array | undefined {
  const view = new DataView(bytes);
  try {
    const offset = findExif(view);
    return offset === undefined ? undefined : new Uint8Array(bytes, offset + 4, view.getUint16(offset + 2) - 2);
  } catch {
    // The file is shorter than its own tables say.
    return undefined;
  }
}

function findOrientation(view: DataView): { value: number; littleEndian: boolean } | undefined {
  const offset = findExif(view);
  if (offset === undefined) return undefined;
  const header = offset + 10;
  const littleEndian = view.getUint16(header) === LITTLE_ENDIAN;
  const table = header + view.getUint32(header + 4, littleEndian);
  const count = view.getUint16(table, littleEndian);
  for (let entry = table + 2; entry < table + 2 + count * ENTRY_SIZE; entry += ENTRY_SIZE) {
    if (view.getUint16(entry, littleEndian) === ORIENTATION) return { value: entry + 8, littleEndian };
  }
  return undefined;
}

/** Puts notes into a JPEG. Those that are too long for one part are left out. */
function withNotes(jpeg: Uint8Array, notes: readonly [marker: number, name: string, content?: Uint8Array][]): Uint8Array {
  const parts = notes.flatMap(([marker, name, content]) => {
    const length = name.length + (content?.length ?? Infinity) + 2;
    const head = [0xff, marker, length >> 8, length & 0xff, ...Array.from(name, (letter) => letter.charCodeAt(0))];
    return content && length <= LONGEST_SEGMENT ? [Uint8Array.from(head), content] : [];
  });
  const all = [jpeg.subarray(0, 2), ...parts, jpeg.subarray(2)];
  const whole = new Uint8Array(all.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of all) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** The notes of a camera, without what comes before them in a JPEG or in a photo of an iPhone. */
function bareExif(exif: Uint8Array): Uint8Array | undefined {
  const start = String.fromCharCode(...exif.subarray(0, 16)).search(/II\*\0|MM\0\*/);
  return start < 0 ? undefined : exif.subarray(start);
}

/** A JPEG whose picture was turned already, with the notes of the camera. */
export function withExif(jpeg: Uint8Array, exif?: Uint8Array, profile?: Uint8Array): Uint8Array<ArrayBuffer> {
  const whole = withNotes(jpeg, [
    [0xe1, 'Exif\0\0', exif && bareExif(exif)],
    [0xe2, 'ICC_PROFILE\0\x01\x01', profile],
  ]) as Uint8Array<ArrayBuffer>;
  clearExifOrientation(whole.buffer);
  return whole;
}
