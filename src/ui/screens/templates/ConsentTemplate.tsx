/*
 * Passes its props to TemplateShell, keeping clear of the keyboard by default.
 */
import { type TemplateProps, TemplateShell } from './TemplateShell';

export function ConsentTemplate({ keyboardSafe = true, ...props }: TemplateProps) {
  return <TemplateShell {...props} keyboardSafe={keyboardSafe} />;
}
