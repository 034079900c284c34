/*
 * Checks which agreements let a large model download go ahead, and how a phone's network state is
 * sorted. The table cases change one part of a valid agreement at a time and give it to the
 * validator with the entry and file it was made for. The other tests cover the size threshold, the
 * creation of an agreement and the network classes. The entry, its first file and the agreement
 * are shared constants, so cases spread them into new objects instead of changing them.
 */
import { TUNED_ARTIFACT_CONTROLS as built } from '~/data/tunedArtifactControls';
import { GEMMA_4_E2B_LITERTLM_CONFIG as base, type LocalModelConfig } from '../models/localModels';
import { getBundledTunedArtifactRemovalCandidate } from '../models/tunedModelSelection';
import {
  classifyModelDownloadNetwork,
  createLargeModelDownloadAuthorization,
  getModelDownloadNetworkType,
  validateLargeModelDownloadAuthorization as validate,
} from './downloadAuthorization';

const entry = getBundledTunedArtifactRemovalCandidate() as LocalModelConfig;
const [file] = entry.files;
if (!file) throw new Error('The tuned model has a file');
const { sha256, sizeBytes } = file;
const identity = { manifestId: entry.manifestId, artifactSha256: sha256, exactSizeBytes: sizeBytes };
const agreed = createLargeModelDownloadAuthorization(identity, 'wifi', false);

const consent = 'Exact artifact identity, byte size, and explicit download consent are required.';

test.each([
  ['agreed on Wi-Fi', agreed, []],
  ['never asked', null, [consent]],
  ['one byte off', { ...agreed, acknowledgedSizeBytes: agreed.acknowledgedSizeBytes + 1 }, [consent]],
  [
    'an unknown network',
    { ...agreed, networkType: 'unknown' as const },
    ['Network type is unknown; connect to Wi-Fi or explicitly identify a metered network.'],
  ],
  [
    'paid by the megabyte',
    { ...agreed, networkType: 'metered' as const },
    ['Metered-network download requires separate explicit consent.'],
  ],
  ['paid, and agreed', { ...agreed, networkType: 'metered' as const, meteredNetworkAccepted: true }, []],
])('%s', (_, given, problems) => {
  // The whole list is compared, so a case also fails when a second problem is reported beside the
  // expected one.
  expect(validate(entry, file, given)).toEqual(problems);
});

test('small files need no agreement, and large ones only ever go to test builds', () => {
  // The agreement belongs to another entry, which does not matter here: the size and the controls
  // are judged before the identity.
  const sized = (size: number) => validate(base, { ...file, sizeBytes: size }, agreed);
  expect(sized(104_857_599)).toEqual([]);
  // The threshold itself counts as large: 104,857,599 bytes pass, one byte more is refused.
  expect(sized(104_857_600)).toEqual(['Large local-model downloads are disabled by the active artifact controls.']);
  // With downloads enabled the same entry gets past the controls and is stopped by the missing
  // agreement instead.
  expect(validate(base, file, null, { download: { ...built.download, enabled: true } })).toEqual([consent]);
});

test('an agreement names one exact file', () => {
  // Returns a function, so that toThrow can make the call itself and catch the error.
  const create = (change: object) => () =>
    createLargeModelDownloadAuthorization({ ...identity, ...change }, 'wifi', false);
  expect(create({ artifactSha256: 'A'.repeat(64) })().artifactSha256).toBe('a'.repeat(64));
  for (const change of [
    { artifactSha256: 'a'.repeat(63) },
    { exactSizeBytes: 0 },
    { exactSizeBytes: 1.5 },
    { manifestId: '' },
  ]) {
    expect(create(change)).toThrow('missing exact download identity metadata');
  }
});

test('only a network that is known counts', async () => {
  const online = { isConnected: true, type: 'WIFI' };
  expect(
    [
      online,
      { ...online, isInternetReachable: false },
      { isConnected: true, type: 'CELLULAR' },
      { isConnected: true, type: 'VPN' },
      { type: 'WIFI' },
    ].map(classifyModelDownloadNetwork),
  ).toEqual(['wifi', 'unknown', 'metered', 'unknown', 'unknown']);
  // A network reading that fails is answered as unknown and does not reject.
  expect(await getModelDownloadNetworkType(() => Promise.reject(new Error('no')))).toBe('unknown');
});
