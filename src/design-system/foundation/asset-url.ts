/** The address of one of the client's own files, "./assets/…", wherever the page or the style sheet that names it stands. */
export const assetUrl = (path: string): string => new URL(path, document.baseURI).href;
