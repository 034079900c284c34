// Import this first: fills the pretended phone's database with drafts of a usual size.
import './onPretendedPhone.ts';
import { registerHooks } from 'node:module';

// Node cannot load React Native. The draft store only needs the part of the navigation library that is plain.
registerHooks({
  resolve: (specifier, context, next) =>
    next(specifier === '@react-navigation/native' ? '@react-navigation/routers' : specifier, context),
});

const { phone } = await import('../tests/phone/index.ts');
const { __resetDraftStorageForTests, draftStorage } = await import('../src/features/drafts/store/draftStorage.ts');

export { draftStorage, phone };

export async function storeDrafts(count: number): Promise<void> {
  phone.reset();
  __resetDraftStorageForTests();
  const item = { type: 'photo', fileName: 'evidence.jpg', size: 1_000_000, checksum: 'a'.repeat(64) } as const;
  const drafts = Array.from({ length: count }, (_, number) => ({
    id: `draft_${number}`,
    createdAt: new Date(number),
    updatedAt: new Date(number),
    currentStep: 'WhereWhen',
    patterns: ['stalking', 'unsafe_transport'],
    incidentDescription: 'What happened. '.repeat(137),
    mediaFiles: [{ ...item, id: `${number}`, uri: `file:///evidence-${number}.jpg`, timestamp: new Date(number) }],
  }));
  await draftStorage.setDrafts(drafts);
}
