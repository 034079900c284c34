/*
 * Hands the app back unchanged and imports nothing of the gallery.
 */
import type { ComponentType } from 'react';

export const withGallery = (app: ComponentType) => app;
