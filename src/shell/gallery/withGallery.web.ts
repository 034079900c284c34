import type { ComponentType } from 'react';
import { Gallery } from './Gallery';

/** The preview opens the gallery in place of the app where its address asks for it: "/?gallery". */
export const withGallery = (app: ComponentType) =>
  new URLSearchParams(location.search).has('gallery') ? Gallery : app;
