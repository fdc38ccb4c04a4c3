/**
 * A copy of a record that the database can store. It shares nothing with the original. Functions and elements are left out;
 * files with a temporary address of the page are included, since that address ends with the page.
 */
export async function storableCopy<T>(value: T): Promise<T> {
  const reading: Promise<void>[] = [];
  const copy = copyOf(value, reading) as T;
  await Promise.all(reading);
  return copy;
}

function copyOf(value: unknown, reading: Promise<void>[]): unknown {
  if (Array.isArray(value)) return copyMembers(value, [], reading);
  if (value instanceof Date) return new Date(value);
  return isRecord(value) ? copyMembers(value, {}, reading) : value;
}

function copyMembers(from: object, to: object, reading: Promise<void>[]): object {
  const copy = to as Record<string, unknown>;
  for (const [name, member] of Object.entries(from) as [string, unknown][]) {
    if (typeof member === 'function' || member instanceof Node) {
      if (Array.isArray(copy)) copy[name] = null;
      continue;
    }
    copy[name] = copyOf(member, reading);
    if (typeof member === 'string' && member.startsWith('blob:')) {
      reading.push(readFile(member).then((file) => void (copy[name] = file)));
    }
  }
  return copy;
}

/** Plain objects and instances of the client's own classes, but no objects of the browser such as files or dates. */
const isRecord = (value: unknown): value is object => Object.prototype.toString.call(value) === '[object Object]';

/** The file behind an address of the page, or the address itself when the file is gone. */
async function readFile(address: string): Promise<File | string> {
  try {
    const content = await (await fetch(address)).blob();
    return new File([content], `${address.split('/').at(-1)}.${content.type.split(/[/;]/)[1] ?? 'bin'}`, { type: content.type });
  } catch {
    return address;
  }
}
