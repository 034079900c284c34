/*
 * Hands its props to TemplateShell unchanged, without defaults of its own.
 */
import { type TemplateProps, TemplateShell } from './TemplateShell';

export function ListDetailTemplate(props: TemplateProps) {
  return <TemplateShell {...props} />;
}
