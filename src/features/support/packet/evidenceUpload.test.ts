/*
 * Checks the names that evidence files get for upload, and the states in which a packet can be
 * sent. The first table goes from a file and its index to the expected name, which must also be
 * the display name in the metadata. The second changes one base state, offline with no other
 * information, and reads the result for sending and sharing.
 */
import type { EvidenceMediaFile } from '~/features/drafts/record/draftRecord';
import { buildEscalationHandoffStatus } from './escalationHandoff';
import { buildEscalationEvidenceUploadDescriptor } from './evidenceUpload';

// "constructor" is a property that plain objects inherit, so this row fails if the lookup stops
// checking for own keys.
test.each<[Partial<EvidenceMediaFile>, number, string]>([
  [{ type: 'photo', mimeType: 'IMAGE/PNG' }, 0, 'photo-1.png'],
  [{ type: 'audio', mimeType: 'audio/aac' }, 1, 'audio-2.aac'],
  [{ type: 'document', fileName: 'Statement Final.DOCX' }, 2, 'document-3.docx'],
  [{ type: 'video', fileName: 'clip.avi' }, 4, 'video-5'],
  [{ type: 'sketch' as 'photo', fileName: 'aac' }, 0, 'evidence-1.aac'],
  [{ type: 'photo', mimeType: 'constructor', fileName: 'Jane Doe' }, 0, 'photo-1'],
])('%j at %p is uploaded as %p', (file, index, fileName) => {
  const { metadata, ...descriptor } = buildEscalationEvidenceUploadDescriptor(
    file as EvidenceMediaFile,
    index,
    undefined,
    { blurFaces: true, removeMetadata: false, encryptFiles: false },
  );
  // With the metadata split off, this proves that the descriptor holds nothing but the name.
  expect(descriptor).toEqual({ fileName });
  expect(metadata).toMatchObject({ displayName: fileName, packetRedactionLevel: 'light' });
  expect(metadata.privacyRequests).toHaveLength(1);
});

test.each([
  [{ failureReason: 'No route', packetReady: false }, 'failed'],
  [{ packetReady: false, hasCaseServiceEndpoint: false }, 'unavailable'],
  [{ hasCaseServiceEndpoint: false }, 'unavailable'],
  [{}, 'queued'],
  [{ isOnline: true }, 'available'],
])('sending with %j is %s', (state, expected) => {
  const { send, share } = buildEscalationHandoffStatus({ isOnline: false, ...state });
  expect(send.state).toBe(expected);
  expect(share.state).toBe('unavailable');
});
