// The frame of the screens that start a task.
import { AppHeader, type AppHeaderProps } from '../AppHeader';
import { type TemplateProps, TemplateShell } from './TemplateShell';

export function DashboardTemplate({
  headerProps,
  ...props
}: Omit<TemplateProps, 'header'> & { headerProps?: AppHeaderProps }) {
  return <TemplateShell {...props} header={headerProps && <AppHeader {...headerProps} />} />;
}
