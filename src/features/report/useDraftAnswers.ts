import { useLayoutEffect, useRef, useState } from 'react';
import type { ReportDraft } from '~/features/drafts/record/draftRecord';

type DraftFields<Answers> = {
  /** `null` if the draft has no answer. */
  read: (draft: ReportDraft) => Answers | null;
  write: (answers: Answers, draft: ReportDraft | null) => Partial<ReportDraft>;
};

/**
 * Some answers of a report while they are on the screen. They stay as the person types them, and follow the draft as soon
 * as it says something else: the same step may lie in the stack twice, and what was changed above must not come back old.
 */
export function useDraftAnswers<Answers extends object>(
  draft: ReportDraft | null,
  start: Answers | (() => Answers),
  { read, write }: DraftFields<Answers>,
) {
  const [answers, setAnswers] = useState(start);
  /** For event handlers, of which several may run before the next render. */
  const latest = useRef(answers);
  const latestDraft = useRef(draft);

  useLayoutEffect(() => {
    latestDraft.current = draft;
    if (!draft || holds(draft, write(latest.current, draft))) return;
    const stored = read(draft);
    if (!stored) return;
    latest.current = stored;
    setAnswers(stored);
  }, [draft, read, write]);

  /** Gives what the draft has to hold now. */
  function change(changes: Partial<Answers>): Partial<ReportDraft> {
    latest.current = { ...latest.current, ...changes };
    setAnswers(latest.current);
    return write(latest.current, latestDraft.current);
  }
  return { answers, latest, change };
}

function holds(draft: ReportDraft, fields: Partial<ReportDraft>): boolean {
  const keys = Object.keys(fields) as (keyof ReportDraft)[];
  return keys.every((key) => JSON.stringify(draft[key]) === JSON.stringify(fields[key]));
}
