// The frame of one step of a report.
import { REPORT_SHELL_STEPS } from '~/i18n/reportShellSteps';
import { CompactReportHeader, type CompactReportHeaderProps } from '../CompactReportHeader';
import { type TemplateProps, TemplateShell } from './TemplateShell';

/**
 * The header is made here, so callers can't pass one. `steps` becomes optional because it has a
 * default.
 */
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
  // These five go to the header and the rest to TemplateShell. `keyboardSafe` is on here, unlike
  // in ShellScreen.
  const header = { title, subtitle, steps, currentStepId, onQuickExitPress };
  return <TemplateShell {...props} keyboardSafe={keyboardSafe} header={<CompactReportHeader {...header} />} />;
}
