// Where evidence can be picked from, and what each source gives.

import type { PickedEvidence } from '~/features/drafts/files/evidenceFiles';
import type { EvidenceCaptureSource } from '~/features/drafts/record/draftRecord';
import { EVIDENCE_CAPTURE_COPY as COPY } from '~/i18n/reportCopy';
import type { Chosen, Picked } from '~/phone/contracts';
import { device } from '~/phone/device';
import { pickers } from '~/phone/pickers';
import type { IconName } from '~/ui/text/Icon';
import { getEvidenceVaultMediaTypeFromPickerAsset } from './evidenceVault';

export type EvidenceSource = Exclude<EvidenceCaptureSource, 'microphone' | 'stealth_auto'>;
export type Refusal = { title: string; message: string };

type SourceEntry = {
  /** How the list of sources offers it. */
  title: string;
  icon: IconName;
  added: string;
  failed: string;
};

/** In the order of the list. */
export const EVIDENCE_SOURCES: Record<EvidenceSource, SourceEntry> = {
  camera: { title: COPY.takePhoto, icon: 'camera-outline', added: COPY.photoAdded, failed: COPY.photoFailed },
  media_library: { title: COPY.chooseMedia, icon: 'images-outline', added: COPY.mediaAdded, failed: COPY.mediaFailed },
  screenshot_import: {
    title: COPY.importScreenshot,
    icon: 'phone-portrait-outline',
    added: COPY.mediaAdded,
    failed: COPY.mediaFailed,
  },
  document_picker: {
    title: COPY.attachDocument,
    icon: 'document-outline',
    added: COPY.documentsAdded,
    failed: COPY.documentsFailed,
  },
};

/** The first Android that lets the camera's photos through without the permission for files. */
const CAMERA_ALONE = 29;

/** Why no photo can be taken; asks the person when nobody has yet. */
export async function findCameraRefusal(): Promise<Refusal | null> {
  const { blockedTitle, blockedMessage, refusedTitle, refusedMessage, needsFiles } = COPY.camera;
  const why = (message: string) =>
    (device.facts().apiLevel ?? CAMERA_ALONE) < CAMERA_ALONE ? `${needsFiles} ${message}` : message;
  const known = await pickers.cameraPermission();
  if (known.granted) return null;
  if (!known.canAskAgain) return { title: blockedTitle, message: why(blockedMessage) };
  if ((await pickers.requestCameraPermission()).granted) return null;
  return { title: refusedTitle, message: why(refusedMessage) };
}

/** Android's own picker: it asks for no permission, and gives each file as it is. */
export const chooseFrom = (source: EvidenceSource): Promise<Chosen[] | null> =>
  pickers.choose(source === 'document_picker' ? ['*/*'] : ['image/*', 'video/*'], true);

export function toPickedEvidence(source: EvidenceSource, picked: Picked, now: number): PickedEvidence {
  const isDocument = source === 'document_picker';
  return {
    type: isDocument ? 'document' : getEvidenceVaultMediaTypeFromPickerAsset(picked),
    uri: picked.uri,
    fileName: picked.name ?? `${isDocument ? 'document' : 'media'}_${now}`,
    size: picked.size ?? 0,
    mimeType: picked.mimeType,
    captureSource: source,
  };
}
