import { type TemplateProps, TemplateShell } from '../screens/templates/TemplateShell';

export function ListDetailTemplate(props: TemplateProps) {
  return <TemplateShell {...props} />;
}
