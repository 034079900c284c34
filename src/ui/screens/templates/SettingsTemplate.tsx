/*
 * Adds nothing to TemplateShell: all props go straight through.
 */
import { type TemplateProps, TemplateShell } from './TemplateShell';

export function SettingsTemplate(props: TemplateProps) {
  return <TemplateShell {...props} />;
}
