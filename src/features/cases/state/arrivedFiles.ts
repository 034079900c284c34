// How many files of an escalated report does KoraLune have, and how many belong to it? Nobody waits for those on another phone.

import type { ReportDraft } from '~/features/drafts/record/draftRecord';
import { hasFileArrived } from '~/features/drafts/record/hasFileArrived';
import { missingFileWords } from '~/features/drafts/record/reportWords';

export function countArrivedFiles({ mediaFiles: files = [] }: Pick<ReportDraft, 'mediaFiles'>) {
  const missing = missingFileWords({ mediaFiles: files });
  return {
    arrived: files.filter(hasFileArrived).length,
    all: files.length - missing.length,
    ...(missing.length > 0 && { missing }),
  };
}
