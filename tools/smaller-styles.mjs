/** Takes comments and indentation out of the styles of elements. To the builder these are texts, so it leaves them. */
export const smallerStyles = (code) => code.replace(/\s*\/\* [^`"]*? \*\//g, '').replace(/(?<=[;{}]\n)\s+/g, '');
