// A part of the Material kit's own source, which comes without types.
declare module 'color';
