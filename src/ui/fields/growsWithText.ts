/** Android makes a field of several lines as high as what stands in it; a browser has to be asked. */
export const growsWithText = {};
