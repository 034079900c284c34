// The frame that all screen templates use, with optional buttons at the bottom.

import { StickyFooterActions, type StickyFooterActionsProps } from '../../actions/StickyFooterActions';
import { ShellScreen, type ShellScreenProps } from '../ShellScreen';

export type TemplateProps = Omit<ShellScreenProps, 'footer'> & { footerActions?: StickyFooterActionsProps };

export function TemplateShell({ footerActions, ...shell }: TemplateProps) {
  return <ShellScreen {...shell} footer={footerActions && <StickyFooterActions {...footerActions} />} />;
}
