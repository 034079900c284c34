// THE MAKER FILLS THIS IN BEFORE A TEST BUILD. Which model files there are, and what proves that one is the right one.
// Until then the digests, revisions and the host below belong to nothing: they have the right form, so that all else
// can be built and tried, and a build that would use one refuses to download.

import { previewModel } from '~/phone/preview/modelFile';

const digestToCome = (index: number) => String(index).padStart(64, '0');
const revisionToCome = (index: number) => String(index).padStart(40, '0');

/** No real file has such a digest. */
export function isDigestToCome(sha256: string): boolean {
  return /^0{60}/.test(sha256);
}

/** Where models are published: the address before "/organisation/model". */
export const MODEL_HOST = previewModel?.host ?? 'https://models.invalid';

export const BASE_MODEL_FILE = {
  revision: revisionToCome(1),
  sha256: digestToCome(1),
  sizeBytes: 2_588_147_712,
};

export const TUNED_MODEL_FILE = {
  revision: revisionToCome(2),
  sha256: previewModel?.sha256 ?? digestToCome(2),
  sizeBytes: previewModel?.sizeBytes ?? 5_071_837_136,
  storageRequiredBytes: 5_608_708_048,
  /** Of the manifest that describes it. */
  manifestSha256: digestToCome(3),
  tokenizerMetadataSha256: digestToCome(4),
};

/** The first export of the tuned model: its embedded chat template does not fit the phone's runtime. */
export const REVOKED_MODEL_SHA256 = digestToCome(5);

/** Of the document that `TUNED_ARTIFACT_CONTROLS` was made from, and of the one before it. */
export const TUNED_ARTIFACT_CONTROLS_SHA256 = digestToCome(6);
export const EARLIER_TUNED_ARTIFACT_CONTROLS_SHA256 = digestToCome(7);

/** Revisions of what the models were made from. */
export const SOURCE_REVISIONS = {
  baseModel: revisionToCome(3),
  baseExport: revisionToCome(4),
  chatTemplate: revisionToCome(5),
  earlierAdapter: revisionToCome(6),
  earlierEvidence: revisionToCome(7),
  adapter: revisionToCome(8),
  trainingData: revisionToCome(9),
  exporter: revisionToCome(10),
  evidence: revisionToCome(11),
};

/** What the tuned model was exported with; the versions are still to come too. */
export const EXPORT_PACKAGES = Object.fromEntries(
  [
    'absl-py',
    'accelerate',
    'flatbuffers',
    'jinja2',
    'ml-dtypes',
    'numpy',
    'packaging',
    'peft',
    'protobuf',
    'safetensors',
    'sentencepiece',
    'tokenizers',
    'torch',
    'transformers',
  ].map((name) => [name, '0.0.0']),
);
