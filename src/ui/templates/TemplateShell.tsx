// TemplateShell.tsx: what the screen templates share: a shell whose foot holds buttons, or nothing.
import { ShellScreen, type ShellScreenProps } from '../ShellScreen';
import { StickyFooterActions, type StickyFooterActionsProps } from '../StickyFooterActions';

export type TemplateProps = Omit<ShellScreenProps, 'footer'> & { footerActions?: StickyFooterActionsProps };

export function TemplateShell({ footerActions, ...shell }: TemplateProps) {
  return <ShellScreen {...shell} footer={footerActions && <StickyFooterActions {...footerActions} />} />;
}
