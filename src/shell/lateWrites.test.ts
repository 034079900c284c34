// A write that began while the last person was still here, on a phone that takes its time, must not land when they have gone.
import { phone } from 'tests/phone';
import { restart } from 'tests/restart';
import { runAppReset } from '~/core/appReset';
import { encryptedKeyValueStore } from '~/core/storage/encryptedKeyValueStore';
import { removePersonalKeys } from '~/core/storage/removePersonalKeys';
import { isPersonal, PRIVACY_RETENTION_POLICY_KEY } from '~/core/storage/storageKeys';
import { addCaseAdditionalInfo, keepTypedCaseInfo } from '~/features/cases/detail/caseAdditionalInfo';
import { recordPathwayConsent } from '~/features/consents/consentLedger';
import { setSavedTip } from '~/features/learn/savedTipsStore';
import { getPrivacyRetentionPreference } from '~/features/privacy/retentionPreference';

beforeEach(restart);

// Each row is a write that is caught halfway, once while reading the store and once while sealing.
// Whatever the write does after that, no personal key may be left.
test.each<[string, () => Promise<unknown>]>([
  ['words for a case that nobody has saved yet', () => keepTypedCaseInfo('1', 'He came back')],
  ['a note to a case', () => addCaseAdditionalInfo({ caseId: '1', body: 'He came back' })],
  ['a saved guide', () => setSavedTip('leave-safely', true)],
  ['a consent', () => recordPathwayConsent({ pathway: 'referral' })],
  ['a choice that is read first', getPrivacyRetentionPreference],
  ['any other record', () => encryptedKeyValueStore.setItem(PRIVACY_RETENTION_POLICY_KEY, 'x')],
])('%s', async (_name, write) => {
  // The keys are there.
  await keepTypedCaseInfo('2', 'x');
  for (const slow of ['keyValueStore.get', 'crypto.seal'] as const) {
    const goOn = phone.hold(slow);
    // A write may fail because the person is leaving, and that is fine here: only what stays
    // behind counts.
    const writing = write().catch(() => undefined);
    // Gives the write time to reach the held call before the sign-out begins.
    await new Promise((resolve) => setTimeout(resolve, 20));
    // The keys are removed only once the reset has finished.
    const leaving = runAppReset('sign-out').then(removePersonalKeys);
    await new Promise((resolve) => setTimeout(resolve, 20));
    // Lets the held write go on while the sign-out is already under way.
    goOn();
    await Promise.all([writing, leaving]);
    // The slow step stands on both sides so that a failure names it.
    expect([slow, [...phone.keyValues.keys()].filter(isPersonal)]).toEqual([slow, []]);
  }
});
