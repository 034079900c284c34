// Nothing in the app uses this at present.
// The four steps of a report as progress headers show them.
export const REPORT_SHELL_STEPS = [
  { id: 'WhatHappened', label: 'Details', description: 'Describe what happened.' },
  { id: 'WhereWhen', label: 'Place', description: 'Add location and time.' },
  { id: 'EvidenceDetail', label: 'Evidence', description: 'Attach local evidence.' },
  {
    id: 'ConsentGate',
    label: 'Review and next step',
    description: 'Review the draft, choose what happens next, and confirm what leaves the device.',
  },
] as const;
