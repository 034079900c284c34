// The frame of every step of the report: what is asked scrolls, the buttons that lead on and back stay in reach above the
// keyboard.
import { BottomTabBarHeightContext } from '@react-navigation/bottom-tabs';
import { type RouteProp, useNavigation, useRoute } from '@react-navigation/native';
import { type ReactNode, use, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { CONTINUE_REASON_COPY, REPORT_STEP_COPY } from '~/i18n/reportCopy';
import { resetReportToWorkspace } from '~/navigation/reportNavigation';
import type { ReportStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { Button, type ButtonProps } from '~/ui/actions/Button';
import { AboveKeyboard } from '~/ui/screens/AboveKeyboard';
import { ScrollPage } from '~/ui/screens/BroughtIntoView';
import { Screen } from '~/ui/screens/Screen';
import { useKeepsOnlyMainButton, useScrollsWhole } from '~/ui/screens/useScrollsWhole';
import { AppText } from '~/ui/text/AppText';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout, spacing, typography } from '~/ui/theme/tokens';
import type { ContinueReason } from './continueReason';
import { getReportNavigationStyles } from './reportNavigationStyles';

/** Beside the button that stays in sight there is room for a line, not for a paragraph. */
const LARGEST_REASON = 1.5;

export type ReportStepFrameProps = {
  children: ReactNode;
  /** What comes and goes by itself: it stands below everything that can be pressed. */
  notices?: ReactNode;
  /** Each page of a step begins at its top. */
  page?: string;
  onBack: () => void;
  /** The label of the first button at the bottom. */
  backTitle?: string;
  /** Without it there are no buttons at the bottom, because nothing can be decided yet. */
  forward?: ButtonProps | null;
  /** Shown below the buttons: why the step can't continue yet, or what is worth another look. */
  reason?: ContinueReason | null;
};

export function ReportStepFrame({
  children,
  notices,
  page,
  onBack,
  backTitle = REPORT_STEP_COPY.back,
  forward,
  reason,
}: ReportStepFrameProps) {
  const { colors } = useTheme();
  const { fontScale } = appearance.useWindow();
  const navigation = useNavigation();
  const draftId = useRoute<RouteProp<ReportStackParamList, 'WhereWhen'>>().params?.draftId;
  // Whoever deleted the report on another screen comes back to the start of the tab, not to a step that speaks of a fault.
  useEffect(
    () =>
      draftStorage.subscribe((event) => {
        const isDeleted = event.type === 'delete' && event.draftId === draftId && !navigation.isFocused();
        if (isDeleted || event.type === 'clear') resetReportToWorkspace(navigation);
      }),
    [navigation, draftId],
  );

  // The tab bar keeps clear of the phone's own bar.
  const isAboveTabs = use(BottomTabBarHeightContext) !== undefined;
  const dockStyles = getReportNavigationStyles(colors);
  const scrollsWhole = useScrollsWhole();
  const keepsForward = useKeepsOnlyMainButton();
  // The second button is twice as wide as the first, unless the labels need a row each.
  const share = (parts: number) => ({
    flexGrow: parts,
    flexBasis: parts * 84 * fontScale,
    paddingHorizontal: spacing.sm,
  });

  const forwardButton = forward && (
    <Button accessibilityHint={reason?.message} {...forward} style={[styles.button, share(2)]} />
  );
  const dock = forward && (
    <View style={dockStyles.navigationDock}>
      <View style={dockStyles.navigationButtons}>
        <Button title={backTitle} variant="outline" onPress={onBack} style={[styles.button, share(1)]} />
        {!keepsForward && forwardButton}
      </View>
      <ReasonLine key={page} reason={reason} />
    </View>
  );

  return (
    <Screen edges={isAboveTabs ? ['top', 'left', 'right'] : undefined}>
      <AboveKeyboard>
        <ScrollPage
          key={page}
          accessible={false}
          keyboardShouldPersistTaps="handled"
          showsVerticalScrollIndicator={false}
          style={styles.fill}
          contentContainerStyle={styles.grow}
        >
          <View style={[styles.grow, styles.content]}>
            {children}
            {!scrollsWhole && notices}
          </View>
          {scrollsWhole && dock}
          {scrollsWhole && notices && <View style={styles.content}>{notices}</View>}
        </ScrollPage>
        {!scrollsWhole && dock}
        {keepsForward && forwardButton && (
          <View style={dockStyles.navigationDock}>
            {reason && (
              <AppText maxFontSizeMultiplier={LARGEST_REASON} tone="textSecondary" style={styles.reasonText}>
                {reason.title}
              </AppText>
            )}
            <View style={dockStyles.navigationButtons}>{forwardButton}</View>
          </View>
        )}
      </AboveKeyboard>
    </Screen>
  );
}

/** It has its room wherever a step may say something: the buttons above it must not move under a finger. */
function ReasonLine({ reason }: Pick<ReportStepFrameProps, 'reason'>) {
  if (reason === undefined) return null;
  return (
    <View accessibilityLiveRegion="polite" style={styles.reason}>
      <SteadyText longest={CONTINUE_REASON_COPY.place.message} tone="textSecondary" style={styles.reasonText}>
        {reason?.message}
      </SteadyText>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  grow: { flexGrow: 1 },
  content: { gap: spacing.md, padding: layout.screenGutter, paddingTop: spacing.xs },
  button: { alignSelf: 'stretch' },
  reason: { marginTop: spacing.xs },
  reasonText: { ...typography.caption, textAlign: 'center' },
});
