/** Reads the part of a camera's notes in a JPEG that says how to turn the picture. */
const JPEG = 0xffd8;
const APP1 = 0xffe1;
const EXIF = 0x45786966;
const LITTLE_ENDIAN = 0x4949;
const ORIENTATION = 0x0112;
const ENTRY_SIZE = 12;

/** Removes the note on how to turn a JPEG, in place; all other bytes stay. */
export function clearExifOrientation(bytes: ArrayBuffer): ArrayBuffer {
  const view = new DataView(bytes);
  try {
    const entry = findOrientation(view);
    if (entry) view.setUint16(entry.value, 0, entry.littleEndian);
  } catch {
    // The file is shorter than its own tables say: there is nothing to remove.
  }
  return bytes;
}

function findOrientation(view: DataView): { value: number; littleEndian: boolean } | undefined {
  if (view.getUint16(0) !== JPEG) return undefined;
  let offset = 2;
  while (view.getUint16(offset) !== APP1) {
    if (view.getUint8(offset) !== 0xff) return undefined;
    offset += 2 + view.getUint16(offset + 2);
  }
  if (view.getUint32(offset + 4) !== EXIF) return undefined;
  const header = offset + 10;
  const littleEndian = view.getUint16(header) === LITTLE_ENDIAN;
  const table = header + view.getUint32(header + 4, littleEndian);
  const count = view.getUint16(table, littleEndian);
  for (let entry = table + 2; entry < table + 2 + count * ENTRY_SIZE; entry += ENTRY_SIZE) {
    if (view.getUint16(entry, littleEndian) === ORIENTATION) return { value: entry + 8, littleEndian };
  }
  return undefined;
}
