/**
 * The device does not take what somebody has entered: it is full, or keeps no files in a private window. His work goes on in
 * the memory of the page, and ends with it. The client tells him once.
 */
export const tellOnlyInMemory = (): void => void document.dispatchEvent(new Event('onlyInMemory'));
