import { useState } from 'react';
import type { EvidenceAnnotation } from '~/features/drafts/record/draftRecord';

type Open = { currentImage: string | null; annotations: readonly EvidenceAnnotation[] };
const CLOSED: Open = { currentImage: null, annotations: [] };

/** Which photo is open in the annotation editor, and the marks it opened with. */
export function usePhotoAnnotation() {
  const [open, setOpen] = useState(CLOSED);
  return {
    ...open,
    visible: open.currentImage !== null,
    openAnnotation: (currentImage: string, annotations: readonly EvidenceAnnotation[] = []) =>
      setOpen({ currentImage, annotations }),
    closeAnnotation: () => setOpen(CLOSED),
  };
}
