import type { EvidenceMediaFile } from '../record/draftRecord';

/** Names that the app or the phone's picker invented mean nothing to a person. */
const OWN_NAME = /^((evidence-)?[0-9a-f]{8}-?([0-9a-f]{4}-?){3}[0-9a-f]{12}|[a-z]+[-_]\d{10,})(\.\w+)?$/i;

export function givenFileName({ fileName }: Pick<EvidenceMediaFile, 'fileName'>): string {
  const name = fileName?.trim() ?? '';
  return OWN_NAME.test(name) ? '' : name;
}
