/** The text size that the phone's settings would ask for: a browser always says 1, so the address tells it. */
export const fontScale = Number(new URLSearchParams(location.search).get('fontScale')) || 1;
