import { getReportState, isUnsent } from '~/features/cases/state/reportState';
import { useWithSending } from '~/features/cases/useWithSending';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { HOME_COPY } from '~/i18n/homeCopy';
import { Button } from '~/ui';

/** Leads to the reports that were saved or sent, and says when one should have left and didn't. */
export function FinishedReports({ onOpen }: { onOpen: () => void }) {
  const { reports = [], sending } = useWithSending('all', () => draftStorage.getAllDrafts()) ?? {};
  const missing = sending ? reports.map((report) => getReportState(report, sending)).filter(isUnsent) : [];
  const { saved, unsent, unsentFiles } = HOME_COPY.report;
  const unsentTitle = missing.every(({ onlyFiles }) => onlyFiles) ? unsentFiles : unsent;
  return <Button title={missing.length > 0 ? unsentTitle : saved} variant="outline" fullWidth onPress={onOpen} />;
}
