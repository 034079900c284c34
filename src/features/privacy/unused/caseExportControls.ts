// Nothing in the app uses this at present.
// Whether a case may leave the app as a protected file. Not in this build: the record says what is still missing.
import { z } from 'zod';

const text = z.string().min(1);
const deviceCheck = z.enum(['repository_tested_device_unverified', 'verified', 'revoked']);

/**
 * Strict objects refuse unknown keys, so a misspelt or added field makes the parse fail and isn't
 * silently dropped. The literals pin the identity of the record, while the enums and booleans
 * leave room for other states, such as "approved" or "revoked".
 */
const controlsSchema = z.strictObject({
  schema: z.literal('com.koralune.case-export-controls'),
  schemaVersion: z.literal(1),
  controlId: text,
  status: z.enum(['blocked_external_evidence', 'approved', 'revoked']),
  publicSafeTimeline: z.strictObject({
    schemaPath: z.literal('schemas/public-safe-case-timeline-export.schema.json'),
    inMemoryBuilderEnabled: z.boolean(),
    fileWriteEnabled: z.boolean(),
    shareEnabled: z.boolean(),
  }),
  protectedExport: z.strictObject({
    enabled: z.boolean(),
    authenticatedEncryption: deviceCheck,
    cleanup: deviceCheck,
    independentPrivacyReview: z.enum(['pending', 'approved', 'rejected', 'expired']),
    reason: text,
  }),
  identity: z.strictObject({
    rawCaseIdAllowedInOutput: z.boolean(),
    rawAttachmentIdAllowedInOutput: z.boolean(),
    perExportSaltRequired: z.boolean(),
  }),
  externalHandoffId: z.literal('HANDOFF-DEVICE-ENCRYPTED-STORAGE'),
  rollbackTarget: z.literal('fail-closed:no-protected-case-export'),
});
export type CaseExportControls = z.infer<typeof controlsSchema>;

/**
 * Parsed when the module is loaded, so a record that breaks the schema throws on import and not at
 * the first export. With enabled false and a status other than "approved", the first gate below
 * stays closed whatever the caller has verified.
 */
export const caseExportControls: CaseExportControls = controlsSchema.parse({
  schema: 'com.koralune.case-export-controls',
  schemaVersion: 1,
  controlId: 'koralune-case-export-controls-2026-07-30.1',
  status: 'blocked_external_evidence',
  publicSafeTimeline: {
    schemaPath: 'schemas/public-safe-case-timeline-export.schema.json',
    inMemoryBuilderEnabled: true,
    fileWriteEnabled: false,
    shareEnabled: false,
  },
  protectedExport: {
    enabled: false,
    authenticatedEncryption: 'repository_tested_device_unverified',
    cleanup: 'repository_tested_device_unverified',
    independentPrivacyReview: 'pending',
    reason:
      'Protected case export remains unavailable until authenticated encryption, cleanup, disposable-device inspection, and independent privacy review are verified on the exact build.',
  },
  identity: { rawCaseIdAllowedInOutput: false, rawAttachmentIdAllowedInOutput: false, perExportSaltRequired: true },
  externalHandoffId: 'HANDOFF-DEVICE-ENCRYPTED-STORAGE',
  rollbackTarget: 'fail-closed:no-protected-case-export',
});

/** What the caller has checked on this build. */
export type ProtectedCaseExportEvidence = {
  /**
   * These three come from the caller and are not derived from the fields with similar names in the
   * record. Each opens one gate.
   */
  authenticatedEncryptionVerified: boolean;
  cleanupVerified: boolean;
  independentPrivacyReviewApproved: boolean;
};

export type CaseTimelineExportErrorCode =
  | 'unsafe_field'
  | 'invalid_input'
  | 'duplicate_identifier'
  | 'missing_attachment_reference'
  | 'protected_export_blocked';

export class CaseTimelineExportError extends Error {
  /**
   * Without this the name would be the inherited "Error", in logs and in the text of the error.
   */
  override name = 'CaseTimelineExportError';
  /**
   * For callers that must tell the cases apart without reading the message.
   */
  readonly code: CaseTimelineExportErrorCode;

  constructor(code: CaseTimelineExportErrorCode, message: string) {
    super(message);
    this.code = code;
  }
}

/**
 * Judges the caller's evidence together with a record, by default the one above. It reports and
 * doesn't throw, and another record can be passed in to ask what would happen with that one.
 */
export function evaluateProtectedCaseExportGate(
  evidence: ProtectedCaseExportEvidence,
  { protectedExport, status }: CaseExportControls = caseExportControls,
): { enabled: boolean; blockers: string[] } {
  // Each pair holds whether a gate is open and what to report if it isn't; the order here is the
  // order of the blockers. The first gate needs both parts of the record, so an enabled export
  // with the status "revoked" stays shut. Comparing with true keeps out truthy values like 1 or
  // "yes" from untyped callers.
  const gates: [isOpen: boolean, blocker: string][] = [
    [
      protectedExport.enabled && status === 'approved',
      'checked-in protected export control is not approved and enabled',
    ],
    [
      evidence.authenticatedEncryptionVerified === true,
      'authenticated encryption lacks exact-build device verification',
    ],
    [evidence.cleanupVerified === true, 'export cleanup lacks exact-build device verification'],
    [evidence.independentPrivacyReviewApproved === true, 'independent privacy review is absent'],
  ];
  // Collects every closed gate instead of stopping at the first, so a caller sees all that is
  // missing. With full evidence and the default record one blocker remains, the one about the
  // record; with no evidence there are four.
  const blockers = gates.filter(([isOpen]) => !isOpen).map(([, blocker]) => blocker);
  return { enabled: blockers.length === 0, blockers };
}

/**
 * The throwing form, to be called before work that needs the export. It takes no record, so it is
 * judged by the default one, and with that record's present values it throws for any evidence. The
 * error doesn't list the blockers; evaluateProtectedCaseExportGate does.
 */
export function assertProtectedCaseExportAvailable(evidence: ProtectedCaseExportEvidence): void {
  if (evaluateProtectedCaseExportGate(evidence).enabled) return;
  throw new CaseTimelineExportError(
    'protected_export_blocked',
    'Protected case export is unavailable until every encryption, cleanup, and review gate passes.',
  );
}
