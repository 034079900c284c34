/**
 * Lets the browser fit the field's height to its text; the cast keeps this CSS property from being
 * checked as a known style.
 */
export const growsWithText = { fieldSizing: 'content' } as object;
