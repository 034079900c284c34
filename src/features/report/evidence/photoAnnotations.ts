// Marks on an evidence photo. Each is a point in percent of the picture, so that it stays in its place at any size; the
// picture itself is never changed.

import type { EvidenceAnnotation } from '~/features/drafts/record/draftRecord';
import { PHOTO_ANNOTATION_COPY as COPY } from '~/i18n/reportCopy';

type MarkType = EvidenceAnnotation['type'];

export const ANNOTATION_TYPE_LABELS = COPY.types;

export const ANNOTATION_PRESET_POSITIONS = {
  top: { x: 50, y: 20 },
  center: { x: 50, y: 50 },
  bottom: { x: 50, y: 80 },
} as const;

export type AnnotationPreset = keyof typeof ANNOTATION_PRESET_POSITIONS;

export function clampAnnotationCoordinate(value: number): number {
  return Number.isFinite(value) ? Math.min(100, Math.max(0, value)) : 50;
}

export function createCoordinateAnnotation(type: MarkType, x: number, y: number, id: string): EvidenceAnnotation {
  return {
    id,
    x: clampAnnotationCoordinate(x),
    y: clampAnnotationCoordinate(y),
    label: ANNOTATION_TYPE_LABELS[type],
    type,
  };
}

export function createPresetAnnotation(type: MarkType, preset: AnnotationPreset, id: string): EvidenceAnnotation {
  const label = COPY.presetLabel(ANNOTATION_TYPE_LABELS[type], preset);
  return { id, ...ANNOTATION_PRESET_POSITIONS[preset], label, type };
}

/** The mark's position in words, for people who can't see it. */
export function describeAnnotation({ label, x, y }: EvidenceAnnotation): string {
  return `${label}, ${third(y, 'top', 'middle', 'bottom')} ${third(x, 'left', 'center', 'right')}`;
}

function third(value: number, first: string, second: string, last: string): string {
  if (value < 34) return first;
  return value > 66 ? last : second;
}
