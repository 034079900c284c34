/*
 * Joins the place page and the time page into one step. Both work on a single useWhereWhen result,
 * which also decides the page, what Back does and whether Continue is loading. The pages wait for
 * canAnswer, while ReportUnavailable is rendered throughout and gets the report to judge by.
 */
import { useState } from 'react';
import { WHERE_WHEN_COPY as COPY } from '~/i18n/reportCopy';
import { ReportStepFrame } from './ReportStepFrame';
import { ReportUnavailable } from './ReportUnavailable';
import { ReportWizardProgress } from './ReportWizardProgress';
import { useWhereWhen } from './useWhereWhen';
import { WhereWhenPlace } from './WhereWhenPlace';
import { WhereWhenTime } from './WhereWhenTime';

export function WhereWhenScreen() {
  const step = useWhereWhen();
  // Lives above the pages, so a closed notice stays closed when someone returns from the time
  // page.
  const [isNoticeOpen, setNoticeOpen] = useState(true);
  return (
    <ReportStepFrame
      page={step.page}
      onBack={step.goBack}
      forward={{
        title: COPY.continue,
        loading: step.isFinishing || step.report.presence === 'opening',
        onPress: step.goOn,
      }}
      reason={step.hint}
    >
      <ReportWizardProgress {...step.progress} currentStep="WhereWhen" />
      <ReportUnavailable report={step.report} />
      {step.canAnswer && step.page === 'place' && (
        <WhereWhenPlace step={step} isNoticeOpen={isNoticeOpen} onNoticeClose={() => setNoticeOpen(false)} />
      )}
      {step.canAnswer && step.page === 'time' && (
        <WhereWhenTime time={step.time} change={step.changeTime} chooseNow={step.chooseNow} />
      )}
    </ReportStepFrame>
  );
}
