/*
 * Shows the app's headers, the network banner and the three page templates inside one scrolling
 * page. The banners take no props about the connection: each group sits under its own
 * OnlineStatusContext, whose value replaces the one that the gallery sets further up. The
 * templates stand in bordered boxes of a fixed height, with handlers that do nothing.
 */
import { StyleSheet, View } from 'react-native';
import { NOTHING_TO_SEND, type OnlineStatus, OnlineStatusContext } from '~/core/onlineStatus';
import {
  AppHeader,
  Card,
  CardContent,
  ChatTemplate,
  DashboardTemplate,
  Input,
  NetworkStatusBanner,
  ReportStepTemplate,
  Section,
} from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { layout } from '~/ui/theme/tokens';

/**
 * One shared handler that does nothing, so buttons can be pressed here without leaving the page.
 */
const press = () => {};
/**
 * The spread comes first so that the fields after it win: the result is offline with 2 in the
 * queue, and whatever else the status holds stays as in NOTHING_TO_SEND. With the spread last, the
 * base values would overwrite these.
 */
const OFFLINE: OnlineStatus = { ...NOTHING_TO_SEND, isOnline: false, queueSize: 2 };
const FAILED: OnlineStatus = { ...NOTHING_TO_SEND, syncStatus: 'error' };
/**
 * Both fields are set because this is a queue of 3 that is being sent, while FAILED changes only
 * the sync status.
 */
const QUEUED: OnlineStatus = { ...NOTHING_TO_SEND, queueSize: 3, syncStatus: 'syncing' };

export function FramesSection() {
  const { colors } = useTheme();
  // The border colour depends on the theme and can't sit in the static style sheet, so it is
  // joined to it on each render.
  const frame = [styles.frame, { borderColor: colors.border }];
  return (
    <Section title="Headers and frames" contentStyle={styles.column}>
      <View style={styles.fullWidth}>
        <AppHeader title="KoraLune" showAppearance onSettingsPress={press} onQuickExitPress={press} />
        <AppHeader title="Report" subtitle="Draft workspace" onSettingsPress={press} onQuickExitPress={press} />
        <AppHeader title="Learn" showAppearance onSettingsPress={press} onQuickExitPress={press} />
      </View>
      <OnlineStatusContext value={OFFLINE}>
        <AppHeader title="Support" onSettingsPress={press} showQuickExit={false} style={styles.fullWidth} />
        <NetworkStatusBanner />
        <NetworkStatusBanner compact />
      </OnlineStatusContext>
      <OnlineStatusContext value={FAILED}>
        <NetworkStatusBanner />
      </OnlineStatusContext>
      <OnlineStatusContext value={QUEUED}>
        <NetworkStatusBanner />
      </OnlineStatusContext>
      <View style={frame}>
        <ReportStepTemplate
          title="Where and when"
          subtitle="Only what you know. You can leave the rest out."
          currentStepId="WhereWhen"
          onQuickExitPress={press}
          footerActions={{
            primaryAction: { title: 'Continue', onPress: press },
            secondaryAction: { title: 'Save and leave', onPress: press },
          }}
        >
          <Input label="Place" placeholder="A stop, a street, a town" />
          <Card>
            <CardContent>
              <AppText>The place stays on this phone until you decide otherwise.</AppText>
            </CardContent>
          </Card>
        </ReportStepTemplate>
      </View>
      <View style={frame}>
        <DashboardTemplate headerProps={{ title: 'KoraLune', onSettingsPress: press, onQuickExitPress: press }}>
          <AppText>Nothing waits to be sent.</AppText>
        </DashboardTemplate>
      </View>
      <View style={frame}>
        <ChatTemplate footerActions={{ primaryAction: { title: 'Send', onPress: press, variant: 'secondary' } }}>
          <AppText>A conversation scrolls by itself.</AppText>
        </ChatTemplate>
      </View>
    </Section>
  );
}

/**
 * The negative margin takes back the gutter that the gallery page puts around its sections, so
 * headers reach the edges as they do in the app. A frame needs a height of its own, because a
 * scrolling page gives its children none to fill; what goes beyond 520 is cut off.
 */
const styles = StyleSheet.create({
  column: { gap: 16 },
  fullWidth: { marginHorizontal: -layout.screenGutter },
  frame: { height: 520, borderWidth: 1, overflow: 'hidden' },
});
