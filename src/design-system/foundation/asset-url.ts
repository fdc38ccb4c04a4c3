/** The absolute address of one of the client's own files ("./assets/…"), wherever the page or style sheet stands that names it. */
export const assetUrl = (path: string): string => new URL(path, document.baseURI).href;
