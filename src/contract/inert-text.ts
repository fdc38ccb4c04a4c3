/** Programs run plain texts that look like formulas, whoever wrote them. A quote before one keeps it a text. */
export const inertText = (text: string): string => (/^(?:[=@\t\r]|[+-](?![\d\s().,/-]*$))/.test(text) ? `'${text}` : text);
