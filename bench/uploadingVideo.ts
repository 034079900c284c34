/*
 * Compares how much of a video is held at once in a 200 MB upload and in a 2 MB one. Each run puts
 * a file of zeros on the pretended phone, answers fetch itself, lets the app's own upload run and
 * takes the largest read from the phone's recorded calls. A ratio near 1 means the amount held
 * doesn't grow with the file.
 */
import './draftsOnThePhone.ts';

const { phone } = await import('../tests/phone/index.ts');
const { PIECE_BYTES } = await import('../src/phone/shared/readInPieces.ts');
const { uploadAttachmentToApi } = await import('../src/features/cases/sending/uploadAttachment.ts');

export const row = 'Most of a file that is held at once while 200 MB are uploaded, against 2 MB';

export async function measure(): Promise<number> {
  return (await mostHeld(200)) / (await mostHeld(2));
}

async function mostHeld(megabytes: number): Promise<number> {
  phone.reset();
  const size = megabytes * 1024 * 1024;
  const uri = `${phone.documents}koralune-evidence/evidence-1.mp4`;
  phone.files.set(uri, new Uint8Array(size));
  const row = { id: 'a', status: 'uploaded', created_at: new Date().toISOString() };
  const upload = { url: 'http://localhost/storage', method: 'POST', fields: {} };
  globalThis.fetch = async () => Response.json({ upload, attachment: row });
  await uploadAttachmentToApi({
    caseId: 'c',
    media: { id: '1', type: 'video', uri, fileName: 'evidence-1.mp4', size, timestamp: new Date() },
    pathway: 'escalate',
    position: 0,
  });
  // Whoever reads a file whole holds all of it.
  const wholeReads = [...phone.calls('files.readBytes'), ...phone.calls('files.readText')].length;
  const pieces = phone.calls('files.read').map(([length]) => Math.min(Number(length), size));
  // One piece is the least that counts: a small file that fits into a piece can't push the ratio
  // up, and the divisor is never zero.
  return Math.max(wholeReads > 0 ? size : 0, ...pieces, PIECE_BYTES);
}
