import { isAppleEngine } from './runtime';

/** Asks for files by the browser's own dialog; an empty list when the user closes it. */
export function chooseFiles(accept: string, { multiple = false, fromCamera = false } = {}): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    Object.assign(input, { type: 'file', accept, multiple });
    if (fromCamera) input.setAttribute('capture', 'environment');
    input.addEventListener('change', () => resolve(keepContents(input.files ?? [])));
    input.addEventListener('cancel', () => resolve([]));
    // Browsers open the dialog only soon after a tap. When code took too long to load, the user has to tap again.
    if (navigator.userActivation?.isActive === false) return resolve([]);
    input.click();
    // Safari opens the dialog only while it handles a tap, and does not tell us when it refuses. It allows copying in the same
    // moments only, so we check that.
    if (!isAppleEngine() || document.queryCommandEnabled('copy')) return;
    // An open dialog would cover the page, so a touch on the page shows that there is none.
    for (const touch of ['pointerdown', 'keydown']) addEventListener(touch, () => resolve([]), { capture: true, once: true });
  });
}

/** Copying more bytes takes long enough for somebody to save a form without its file. */
const MOST_COPIED = 10_000_000;

/**
 * A file of the disk can't be read any more once it has changed there, and is often sent much later. So its content is copied;
 * films and other large files stay where they are.
 */
const keepContents = (files: Iterable<File>): Promise<File[]> =>
  Promise.all(
    [...files].map(async (file) => {
      const { name, type, lastModified, size } = file;
      if (size > MOST_COPIED) return file;
      // From a stream, browsers keep large contents on the disk, not in memory.
      const content = await new Response(file.stream()).blob().catch(() => file);
      return new File([content], name, { type, lastModified });
    }),
  );
