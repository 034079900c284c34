// The texts of sending reports and of the case screens. English only, like the reports they speak of.
import { CASE_SUBMISSION_COPY } from './productCopy';

/** One sentence for all that waits to be sent. The first that fits any of it holds. */
export const SYNC_RECOVERY_COPY = {
  authRequired: 'Optional online sync needs attention. The local copy and evidence remain saved on this device.',
  sendingPaused: CASE_SUBMISSION_COPY.pausedRecovery,
  needsConfirmation:
    'A report is waiting for you to confirm sharing with DORVA, or to turn it off. Open the case to review. Nothing has been sent.',
  needsConsent:
    'A report was changed after you agreed to send it. It stays on this phone until you review and confirm it again.',
  maxRetries:
    'Some optional online sync work needs a manual retry. The local copy and evidence remain saved on this device.',
  retryPending: 'Optional online sync did not complete. Local records remain saved on this device.',
  waiting: (count: number) => `${count} optional online sync item(s) saved on this device.`,
};

/** By display state: what it is called, what it means, and what to do next. */
export const CASE_STATE_COPY = {
  needs_attention: {
    label: 'Needs attention',
    shortLabel: 'Attention',
    description: 'A recorded update asks you to review this case.',
    nextActionLabel: 'Open case',
    nextActionDescription: 'Review the timeline and saved notes.',
  },
  failed_sync: {
    label: 'Failed sync',
    shortLabel: 'Sync failed',
    description: 'The last sync attempt failed. The local copy is still on this device.',
    nextActionLabel: 'Retry sync',
    nextActionDescription: 'Check your connection and try syncing again.',
  },
  queued: {
    label: 'Queued offline',
    shortLabel: 'Queued',
    description: 'Waiting on this device until sync can run.',
    nextActionLabel: 'Sync when online',
    nextActionDescription: 'Keep the app open when you have a connection.',
  },
  escalated: {
    label: 'Escalated',
    shortLabel: 'Escalated',
    description: 'Escalation packet context is saved for review.',
    nextActionLabel: 'Review escalation',
    nextActionDescription: 'Check the escalation details and timeline.',
  },
  provider_pending: {
    label: 'Provider pending',
    shortLabel: 'Provider',
    description: 'Referral or review context is saved, but provider receipt is not confirmed here.',
    nextActionLabel: 'Watch for updates',
    nextActionDescription: 'Use support contacts if your situation changes.',
  },
  submitted: {
    label: 'Submitted',
    shortLabel: 'Submitted',
    description: 'Recorded as submitted. Provider receipt is shown only when available.',
    nextActionLabel: 'Review timeline',
    nextActionDescription: 'Check timeline events and saved evidence status.',
  },
  local_complete: {
    label: 'Completed locally',
    shortLabel: 'Local',
    description: 'The report pathway is complete and saved on this device.',
    nextActionLabel: 'Review record',
    nextActionDescription: 'Open the saved local record and choose any follow-up action.',
  },
  draft: {
    label: 'Local draft',
    shortLabel: 'Draft',
    description: 'Saved on this device and not submitted.',
    nextActionLabel: 'Continue draft',
    nextActionDescription: 'Finish the report when you are ready.',
  },
  closed: {
    label: 'Closed',
    shortLabel: 'Closed',
    description: 'This case is closed. It remains available for in-app review.',
    nextActionLabel: 'Review record',
    nextActionDescription: 'View the closed timeline and saved details.',
  },
  unknown: {
    label: 'Status unknown',
    shortLabel: 'Unknown',
    description: 'Status could not be verified from local or remote data.',
    nextActionLabel: 'Refresh',
    nextActionDescription: 'Refresh when a connection is available.',
  },
};

export const CASE_DETAIL_LOAD_COPY = {
  unreachableTitle: "Can't reach KoraLune right now",
  unreachableBody: 'Check your connection, then try again. Nothing on this phone has been changed.',
  notFoundTitle: "We couldn't find that case.",
  retry: 'Retry',
};

export const CASE_DETAIL_COPY = {
  sentReportDeletionTitle: 'Deleting a sent report',
  sentReportDeletionBody:
    'Only reports saved on this phone can be deleted here. Deleting a report you already sent is not available in the app yet.',
  sentReportDeletionLocalPointer: 'You can delete what is saved on this phone in Privacy & Data.',
  deleteSentReportButton: 'Delete options',
  showMoreLabel: 'Show more',
  showLessLabel: 'Show less',
  showMoreA11y: 'Show the full update',
  showLessA11y: 'Show a shorter update',
};

export const CASE_STATUS_LABELS: Readonly<Record<string, string>> = {
  draft: 'Draft',
  queued: 'Queued',
  submitted: 'Submitted',
  in_review: 'In review',
  referred: 'Referred',
  closed: 'Closed',
  acknowledged: 'Acknowledged',
  'action-required': 'Action required',
};

/** In the list, and in a case. */
export const PATHWAY_LABELS = {
  list: {
    'save-private': 'Private',
    'anonymous-map': 'Map update record',
    referral: 'Referral',
    escalate: 'Escalation',
    none: 'Pathway not selected',
  },
  detail: {
    'save-private': 'Save privately',
    'anonymous-map': 'Map update record',
    referral: 'Referral',
    escalate: 'Escalate for action',
    none: 'Report type not specified',
  },
} as const satisfies Record<string, Record<string, string>>;

export const CASE_TEXTS = {
  noLocation: 'Location not provided',
  caseTitle: 'Case',
  statusUnknown: 'Unknown',
  statusChanged: (label: string) => `Status updated to ${label}.`,
};

/** What the timeline says of a report that is still on this phone. */
export const DRAFT_TIMELINE_COPY = {
  draftCreated: 'Draft created',
  draftCreatedBody: 'This report is saved locally and has not been submitted.',
  caseCreated: 'Local case created',
  caseCreatedBody: 'This case has a local record on this device.',
  evidence: 'Evidence saved locally',
  evidenceBody: (count: number) => `${count} evidence item${count === 1 ? '' : 's'} saved on this device.`,
  evidenceChip: 'Local evidence',
  failed: 'Sync needs attention',
  queued: 'Submission queued',
  submitted: 'Marked submitted locally',
  submittedBody: 'The local report is marked submitted. Remote receipt appears only when a case ID is available.',
  blocked: {
    auth_required: 'Optional online sync needs attention. The local copy is still saved on this device.',
    sending_paused: 'Sending to KoraLune is paused. The report is saved on this device and has not been sent.',
    needs_confirmation:
      'Confirm sharing with DORVA again, or turn it off, before this report is sent. Nothing has been sent.',
    needs_consent:
      'This report was changed after you agreed to send it. Review and confirm it again before it is sent.',
    max_retries: 'Automatic retries paused after repeated failures. Use Sync now when you are ready to retry.',
  } as Partial<Record<string, string>>,
};
