/** Puts a quote before a text that a spreadsheet program would run as a formula, so that it stays a text, whoever wrote it. */
export const inertText = (text: string): string => (/^(?:[=@\t\r]|[+-](?![\d\s().,/-]*$))/.test(text) ? `'${text}` : text);

/** Takes the quote of `inertText` away again when such a file is imported. */
export const textOfInert = (text: string): string => (text !== inertText(text.slice(1)) ? text : text.replace(/^'/, ''));
