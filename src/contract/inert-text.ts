/** Programs run plain texts that look like formulas, whoever wrote them. A quote before one keeps it a text. */
export const inertText = (text: string): string => (/^(?:[=@\t\r]|[+-](?![\d\s().,/-]*$))/.test(text) ? `'${text}` : text);

/** What it was before, when such a file comes back. */
export const textOfInert = (text: string): string => (text !== inertText(text.slice(1)) ? text : text.replace(/^'/, ''));
