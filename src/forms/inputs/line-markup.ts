/** Finds markup that makes lines. A text without it was typed into a plain box and has line breaks instead. */
export const HAS_LINES = /<(p|div|br|ul|ol|li|h\d|table|blockquote|pre)\b/i;
