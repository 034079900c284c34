// Nothing in the app uses this at present.
// The frame of one step of a report.
import { type TemplateProps, TemplateShell } from '../screens/templates/TemplateShell';
import { CompactReportHeader, type CompactReportHeaderProps } from './CompactReportHeader';
import { REPORT_SHELL_STEPS } from './reportShellSteps';

type ReportStepTemplateProps = Omit<TemplateProps, 'header'> &
  Omit<CompactReportHeaderProps, 'steps' | 'style'> &
  Partial<Pick<CompactReportHeaderProps, 'steps'>>;

export function ReportStepTemplate({
  title,
  subtitle,
  steps = REPORT_SHELL_STEPS,
  currentStepId,
  onQuickExitPress,
  keyboardSafe = true,
  ...props
}: ReportStepTemplateProps) {
  const header = { title, subtitle, steps, currentStepId, onQuickExitPress };
  return <TemplateShell {...props} keyboardSafe={keyboardSafe} header={<CompactReportHeader {...header} />} />;
}
