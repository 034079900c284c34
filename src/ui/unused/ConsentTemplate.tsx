// Nothing in the app uses this at present.
import { type TemplateProps, TemplateShell } from '../screens/templates/TemplateShell';

export function ConsentTemplate({ keyboardSafe = true, ...props }: TemplateProps) {
  return <TemplateShell {...props} keyboardSafe={keyboardSafe} />;
}
