// Which buttons a record of the list has.
import { CASE_CARD_COPY as COPY } from '~/i18n/casesCopy';
import { takesInfo } from '../state/caseDisplayState';
import type { CaseListItem } from './caseListModel';

export type CaseCardAction = 'continue' | 'view' | 'remedy' | 'edit' | 'addInfo' | 'retrySync' | 'close' | 'delete';
export type CaseCardButton = { action: CaseCardAction; label: string; variant: 'primary' | 'outline' | 'ghost' };

/**
 * The source has to be tested too, because a case from the server can also carry a draftId.
 */
export const isLocalCaseItem = (item: CaseListItem): item is CaseListItem & { draftId: string } =>
  item.source !== 'remote_case' && Boolean(item.draftId);

/** Only a case that the server holds, and that somebody still works on. */
export function canAddInfo({ source, caseId, presentation }: CaseListItem): boolean {
  // An id of mere spaces counts as none.
  return source === 'remote_case' && Boolean(caseId?.trim()) && takesInfo(presentation.state);
}

/**
 * The order of the array is the order on the card. A draft and a closed record return early, so
 * the remedies below concern active records.
 */
export function getCaseCardButtons(item: CaseListItem): CaseCardButton[] {
  const { state, section, remedy, nextActionLabel } = item.presentation;
  const isLocal = isLocalCaseItem(item);
  const button = (action: CaseCardAction, label: string, variant: CaseCardButton['variant'] = 'outline') => ({
    action,
    label,
    variant,
  });
  if (state === 'draft') return [button('continue', COPY.continue, 'primary'), button('close', COPY.close)];
  const view = button('view', COPY.view);
  if (section === 'closed') return [view];
  // retrySync can come from a remedy or from the last line, but not from both, since the last line
  // needs the remedy to be undefined. A local report in failed_sync without a remedy gets view,
  // edit, close and retrySync.
  return [
    ...(remedy ? [button(remedy === 'try_again' ? 'retrySync' : 'remedy', nextActionLabel, 'primary')] : []),
    view,
    ...(isLocal ? [button('edit', COPY.edit), button('close', COPY.close, 'ghost')] : []),
    ...(canAddInfo(item) ? [button('addInfo', COPY.addInfo)] : []),
    ...(state === 'failed_sync' && remedy === undefined ? [button('retrySync', COPY.retrySync)] : []),
  ];
}

/** What the trash button is called; without one the record can't be deleted here. */
export function getDeleteLabel(item: CaseListItem): string | undefined {
  if (!isLocalCaseItem(item)) return undefined;
  const { state } = item.presentation;
  if (state === 'draft') return COPY.deleteDraft;
  // The label follows the state, not the section.
  return state === 'closed' ? COPY.deleteClosed : COPY.deleteLocal;
}
