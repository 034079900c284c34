// The legal documents that a person could accept in the app. Both wait for their legal review.

export type PolicyDocument = {
  documentType: 'privacy-policy' | 'terms';
  version: string;
  locale: string;
  /** The version of the reviewed text; `null` until there is one. */
  sha256: string | null;
  effectiveDate: string | null;
  reviewStatus: 'pending_legal' | 'approved';
  acceptanceEnabled: boolean;
};

const PENDING = {
  version: '2026-07-draft.1',
  locale: 'en',
  sha256: null,
  effectiveDate: null,
  reviewStatus: 'pending_legal',
  acceptanceEnabled: false,
} as const;

export const LOCAL_POLICY_DOCUMENTS: readonly PolicyDocument[] = [
  { documentType: 'privacy-policy', ...PENDING },
  { documentType: 'terms', ...PENDING },
];
