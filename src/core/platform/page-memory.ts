/**
 * The device does not take what somebody has entered: it is full, or keeps no files in a private window. His work stays in
 * the memory of the page, and is lost when the page is closed. The client tells him once.
 */
export const tellOnlyInMemory = (): void => void document.dispatchEvent(new Event('onlyInMemory'));
