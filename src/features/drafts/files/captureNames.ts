// What the name of a recording or photo says while it waits for its report: which report that is, so that a later start can finish
// the work. Sound can be played up to the last moment recorded.
import { bytesToHex, hexToBytes, utf8ToBytes } from '@noble/hashes/utils.js';
import { files } from '~/phone/files';
import { capturesFolder } from './managedEvidence';

export const KINDS = {
  '.aac': { type: 'audio', mimeType: 'audio/aac', captureSource: 'microphone' },
  '.jpeg': { type: 'photo', mimeType: 'image/jpeg', captureSource: 'camera' },
} as const;

export type Capture = {
  /** Also the id of the evidence that it becomes. */
  id: string;
  /** The report it belongs to. A hidden recording has none and becomes a report of its own. */
  draftId?: string;
  ending: keyof typeof KINDS;
};

export const isPhoto = ({ ending }: Capture) => ending === '.jpeg';
export const isHidden = ({ draftId }: Capture) => draftId === undefined;
export const isInTheOpen = (capture: Capture) => !isHidden(capture);

const NAME = /^([0-9a-f-]{36})(?:_([0-9a-f]+))?(\.aac|\.jpeg)$/;

/** Without its ending. The id of an older report may contain characters that a file name can't. */
export const captureName = ({ id, draftId }: Capture) => (draftId ? `${id}_${bytesToHex(utf8ToBytes(draftId))}` : id);

export const addressOf = (capture: Capture) => capturesFolder() + captureName(capture) + capture.ending;

export async function listCaptures(): Promise<Capture[]> {
  const folder = capturesFolder();
  const names = folder ? await files.list(folder) : [];
  return names.flatMap((name) => {
    const [, id, draftId, ending] = NAME.exec(name) ?? [];
    if (!id) return [];
    const report = draftId && { draftId: new TextDecoder().decode(hexToBytes(draftId)) };
    return [{ id, ...report, ending: ending as Capture['ending'] }];
  });
}

export const ownReportId = ({ id }: Capture) => `draft_${id}`;

export const belongsTo = (draftId: string) => (capture: Capture) =>
  [capture.draftId, ownReportId(capture)].includes(draftId);

/**
 * For a report that is being deleted, before its row goes: what waits for it would otherwise become a new report at the next start.
 */
export async function removeCapturesThat(isMeant: (capture: Capture) => boolean): Promise<void> {
  for (const capture of (await listCaptures()).filter(isMeant)) await files.remove(addressOf(capture));
}
