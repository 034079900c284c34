// Where evidence can be picked from, and what each source gives.

import type { PickedEvidence } from '~/features/drafts/files/evidenceFiles';
import type { EvidenceCaptureSource } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_CAPTURE_COPY as COPY } from '~/i18n/reportCopy';
import type { Permission, Picked } from '~/phone/contracts';
import { pickers } from '~/phone/pickers';
import type { IconName } from '~/ui/text/Icon';
import { getEvidenceVaultMediaTypeFromPickerAsset } from './evidenceVault';

export type EvidenceSource = Exclude<EvidenceCaptureSource, 'microphone' | 'stealth_auto'>;
export type Refusal = { title: string; message: string };

type SourceEntry = {
  /** How the list of sources offers it. */
  title: string;
  icon: IconName;
  /** Why the source may not be opened; asks the person when nobody has yet. */
  findRefusal: () => Promise<Refusal | null>;
  open: () => Promise<Picked[] | null>;
  typeOf: (picked: Picked) => PickedEvidence['type'];
  /** For a file that comes without a name. */
  nameAt: (now: number) => string;
  added: string;
  failed: string;
};

const library: Omit<SourceEntry, 'title' | 'icon'> = {
  findRefusal: () => askFor(pickers.libraryPermission, pickers.requestLibraryPermission, COPY.library),
  open: () => pickers.pickMedia(),
  typeOf: getEvidenceVaultMediaTypeFromPickerAsset,
  nameAt: (now) => `media_${now}`,
  added: COPY.mediaAdded,
  failed: COPY.mediaFailed,
};

/** In the order of the list. */
export const EVIDENCE_SOURCES: Record<EvidenceSource, SourceEntry> = {
  camera: {
    title: COPY.takePhoto,
    icon: 'camera-outline',
    findRefusal: () => askFor(pickers.cameraPermission, pickers.requestCameraPermission, COPY.camera),
    async open() {
      const photo = await pickers.takePhoto();
      return photo && [photo];
    },
    typeOf: () => 'photo',
    nameAt: (now) => `photo_${now}.jpg`,
    added: COPY.photoAdded,
    failed: COPY.photoFailed,
  },
  media_library: { ...library, title: COPY.chooseMedia, icon: 'images-outline' },
  screenshot_import: { ...library, title: COPY.importScreenshot, icon: 'phone-portrait-outline' },
  document_picker: {
    title: COPY.attachDocument,
    icon: 'document-outline',
    findRefusal: async () => null,
    open: () => pickers.pickDocuments(['*/*'], true),
    typeOf: () => 'document',
    nameAt: (now) => `document_${now}`,
    added: COPY.documentsAdded,
    failed: COPY.documentsFailed,
  },
};

async function askFor(
  read: () => Promise<Permission>,
  request: () => Promise<Permission>,
  { blockedTitle, blockedMessage, refusedTitle, refusedMessage }: typeof COPY.camera | typeof COPY.library,
): Promise<Refusal | null> {
  const known = await read();
  if (known.granted) return null;
  if (!known.canAskAgain) return { title: blockedTitle, message: blockedMessage };
  return (await request()).granted ? null : { title: refusedTitle, message: refusedMessage };
}

export function toPickedEvidence(source: EvidenceSource, picked: Picked, now: number): PickedEvidence {
  const { typeOf, nameAt } = EVIDENCE_SOURCES[source];
  return {
    type: typeOf(picked),
    uri: picked.uri,
    fileName: picked.name ?? nameAt(now),
    size: picked.size ?? 0,
    mimeType: picked.mimeType,
    captureSource: source,
  };
}
