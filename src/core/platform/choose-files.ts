/** Asks for files by the browser's own dialog; an empty list when the user closes it. */
export function chooseFiles(accept: string, { multiple = false, fromCamera = false } = {}): Promise<File[]> {
  return new Promise((resolve) => {
    const input = document.createElement('input');
    Object.assign(input, { type: 'file', accept, multiple });
    if (fromCamera) input.setAttribute('capture', 'environment');
    input.addEventListener('change', () => resolve([...(input.files ?? [])]));
    input.addEventListener('cancel', () => resolve([]));
    // Browsers open the dialog only soon after a tap. When code took too long to load, the user has to tap again.
    if (navigator.userActivation?.isActive === false) resolve([]);
    else input.click();
  });
}
