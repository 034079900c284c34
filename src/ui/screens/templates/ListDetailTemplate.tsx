// ListDetailTemplate.tsx: the frame of lists and of what they lead to.
import { type TemplateProps, TemplateShell } from './TemplateShell';

export function ListDetailTemplate(props: TemplateProps) {
  return <TemplateShell {...props} />;
}
