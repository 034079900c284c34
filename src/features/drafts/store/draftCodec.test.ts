import { phone } from 'tests/phone';
import type { ReportDraft } from '../record/draftRecord';
import { draftFromDatabaseRow, draftToDatabaseRow, hydrateDraft } from './draftCodec';

const TIMES = { createdAt: '2026-01-01T08:00:00.001Z', updatedAt: '2026-01-02T08:00:00.002Z' };

test.each([
  ['nothing', null, 'identity'],
  ['an empty id', { id: '', ...TIMES }, 'identity'],
  ['no time', { id: 'a', createdAt: TIMES.createdAt, updatedAt: null }, 'timestamp'],
  ['a time that is none', { id: 'a', ...TIMES, createdAt: 'yesterday' }, 'timestamp'],
])('a stored draft with %s is refused', (_, stored, problem) => {
  expect(() => hydrateDraft(stored)).toThrow(`Stored draft has an invalid ${problem}.`);
});

test('a stored draft gets its times, its settings and the story of its evidence back', () => {
  const item = { id: 'x', type: 'photo', timestamp: TIMES.createdAt, uploadedAt: TIMES.updatedAt };
  const draft = hydrateDraft({ id: 'a', ...TIMES, privacySettings: { blurFaces: true }, mediaFiles: [item] });
  expect(draft).toMatchObject({
    updatedAt: new Date(TIMES.updatedAt),
    privacySettings: { blurFaces: true, removeMetadata: false, encryptFiles: false },
    mediaFiles: [{ timestamp: new Date(TIMES.createdAt), uploadedAt: new Date(TIMES.updatedAt) }],
  });
  expect(draft.mediaFiles?.[0]?.privacyStatus).toMatchObject({
    faceBlur: { status: 'requested' },
    fileEncryption: { status: 'not_requested' },
  });
  const bare = hydrateDraft({ id: 'a', ...TIMES, mediaFiles: {}, textEvidence: 'A note' });
  expect(Object.keys(bare).sort()).toEqual(['createdAt', 'id', 'textEvidence', 'updatedAt']);
});

test('a row holds nothing readable, and its payload opens only there', async () => {
  const draft: ReportDraft = {
    id: 'a',
    createdAt: new Date(1),
    updatedAt: new Date(2),
    textEvidence: 'He followed me',
  };
  const { encryptedPayload, ...clear } = await draftToDatabaseRow(draft);
  expect(clear).toEqual({
    id: 'a',
    createdAt: '1970-01-01T00:00:00.001Z',
    updatedAt: '1970-01-01T00:00:00.002Z',
    status: null,
    currentStep: null,
  });
  const row = { id: 'a', created_at: '', updated_at: '', status: null, current_step: null };
  expect(await draftFromDatabaseRow({ ...row, encrypted_payload: encryptedPayload })).toStrictEqual(draft);
  await expect(draftFromDatabaseRow({ ...row, id: 'b', encrypted_payload: encryptedPayload })).rejects.toThrow();
  expect(phone.calls('crypto.open')).toHaveLength(2);
});

test('a payload in the clear is read only when older stores are moved, under the id of its row', async () => {
  const payload = JSON.stringify({ id: 'other', ...TIMES });
  const row = { id: 'a', created_at: '', updated_at: '', status: null, current_step: null, encrypted_payload: payload };
  await expect(draftFromDatabaseRow(row)).rejects.toThrow('Draft database row is not an encrypted envelope.');
  expect(await draftFromDatabaseRow(row, true)).toMatchObject({ id: 'a' });
});
