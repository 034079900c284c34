// Nothing in the app uses this at present.
import { type TemplateProps, TemplateShell } from '../screens/templates/TemplateShell';

export function ListDetailTemplate(props: TemplateProps) {
  return <TemplateShell {...props} />;
}
