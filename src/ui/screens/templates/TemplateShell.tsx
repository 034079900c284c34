// What the screen templates share: a shell whose foot holds buttons, or nothing.

import { StickyFooterActions, type StickyFooterActionsProps } from '../../actions/StickyFooterActions';
import { ShellScreen, type ShellScreenProps } from '../ShellScreen';

export type TemplateProps = Omit<ShellScreenProps, 'footer'> & { footerActions?: StickyFooterActionsProps };

export function TemplateShell({ footerActions, ...shell }: TemplateProps) {
  return <ShellScreen {...shell} footer={footerActions && <StickyFooterActions {...footerActions} />} />;
}
