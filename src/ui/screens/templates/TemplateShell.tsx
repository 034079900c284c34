// The frame that all screen templates use, with optional buttons at the bottom.

import { StickyFooterActions, type StickyFooterActionsProps } from '../../actions/StickyFooterActions';
import { ShellScreen, type ShellScreenProps } from '../ShellScreen';
import { useKeepsOnlyMainButton } from '../useScrollsWhole';

/**
 * Footer and `keepsFooter` are left out because both follow from `footerActions`.
 */
export type TemplateProps = Omit<ShellScreenProps, 'footer' | 'keepsFooter'> & {
  footerActions?: StickyFooterActionsProps;
};

export function TemplateShell({ footerActions, children, ...shell }: TemplateProps) {
  const isCramped = useKeepsOnlyMainButton();
  // At a height of 800 with type at 2, the main button stays docked and the other actions move to
  // the end of the body, where they scroll. Without a main button nothing is split.
  if (isCramped && footerActions?.primaryAction) {
    const { primaryAction, ...others } = footerActions;
    return (
      <ShellScreen {...shell} keepsFooter footer={<StickyFooterActions primaryAction={primaryAction} />}>
        {children}
        <StickyFooterActions {...others} />
      </ShellScreen>
    );
  }
  // Without `footerActions` the footer is undefined, and ShellScreen draws no dock.
  return (
    <ShellScreen {...shell} footer={footerActions && <StickyFooterActions {...footerActions} />}>
      {children}
    </ShellScreen>
  );
}
