/** Takes the comments out of the styles of elements. To the builder these are texts, so it leaves them. */
export const withoutStyleComments = (code) => code.replace(/\s*\/\* [^`"]*? \*\//g, '');
