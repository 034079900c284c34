/*
 * The start screen: it leads to reports, cases, tips, support and immediate help. Hooks supply the
 * latest draft, the providers and quick exit, and the functions turn taps and searches into
 * navigation, a toast or a call. One state holds the open info topic and another the help sheet.
 * Whatever follows a closing panel or a wait for storage first checks that the decoy is not held
 * or that Home is still in front.
 */
import type { BottomTabNavigationProp } from '@react-navigation/bottom-tabs';
import { type CompositeNavigationProp, useNavigation } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { isDecoyHeld } from '~/core/decoyHold';
import { getResumeProgress, isUntouchedReferral, openDraftResume } from '~/features/drafts/record/wizardSteps';
import { draftStorage } from '~/features/drafts/store/draftStorage';
import { captureMeasurementEvent } from '~/features/measurement/measurement';
import { useQuickExit } from '~/features/safety/useCanUnlockCalculator';
import { KENYA_POLICE_EMERGENCY_CONTACT, PRIMARY_KENYA_GBV_CONTACT } from '~/i18n/helpLines';
import { EMERGENCY_HELP_COPY, HOME_COPY } from '~/i18n/homeCopy';
import { resetReportStackToRoute } from '~/navigation/reportNavigation';
import type { MainTabParamList, RootStackParamList } from '~/navigation/routes';
import { appearance } from '~/phone/appearance';
import { DashboardTemplate, IconButton, Input, JourneyCard, useToast } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { useDial } from '~/ui/actions/useDial';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing, touchTargets } from '~/ui/theme/tokens';
import { type EmergencyHelpCall, EmergencyHelpSheet } from './EmergencyHelpSheet';
import { findsTips } from './findsTips';
import { HomeInfoModal, type HomeTopic } from './HomeInfoModal';
import { draftStatusLine, greetingAt, homeLayout, searchHint, searchTarget } from './homeRules';
import { ImmediateHelpCard } from './ImmediateHelpCard';
import { ReportCard } from './ReportCard';
import { useLatestDraft } from './useLatestDraft';
import { useProviderPreview } from './useProviderPreview';

/**
 * Time in milliseconds between closing the info modal and running its action.
 */
const MODAL_CLOSE_DELAY_MS = 120;
/**
 * The order in the contact matters: the first number becomes the police tile and the second the
 * emergency tile of the help sheet.
 */
const [POLICE = '', EMERGENCY = ''] = KENYA_POLICE_EMERGENCY_CONTACT.phoneNumbers;
const [GBV] = PRIMARY_KENYA_GBV_CONTACT.phoneNumbers;
const { toast: TOASTS, search: SEARCH, privacy: PRIVACY } = HOME_COPY;
/**
 * The order here is the order on the screen. The literal topics also form the Shortcut type, so
 * each entry needs copy of the same name and a way to open it.
 */
const SHORTCUTS = [
  { topic: 'support', icon: 'chatbubbles-outline', tone: 'support' },
  { topic: 'cases', icon: 'folder-open-outline', tone: 'evidence' },
  { topic: 'tips', icon: 'bulb-outline', tone: 'primary' },
  { topic: 'learn', icon: 'book-outline', tone: 'consent' },
] as const;

/**
 * Home sits in the tabs, which sit in the root stack, so routes of both can be reached from here.
 */
type HomeNavigation = CompositeNavigationProp<
  BottomTabNavigationProp<MainTabParamList, 'Home'>,
  NativeStackNavigationProp<RootStackParamList>
>;

export function HomeScreen() {
  const navigation = useNavigation<HomeNavigation>();
  const { colors } = useTheme();
  const { show } = useToast();
  const dial = useDial();
  const window = appearance.useWindow();
  const { isWide, isCompact, isStacked } = homeLayout(window);
  const { quickExit, quickExitAvailable } = useQuickExit();
  // Kept stable because it is handed to a hook; a new function on each render could make that hook
  // start over.
  const warnOfDrafts = useCallback(() => void show({ title: TOASTS.draftStatusUnavailable, variant: 'error' }), [show]);
  const { latest, count, isKnown, isOutOfReach, hasFinished } = useLatestDraft(warnOfDrafts);
  const providers = useProviderPreview();
  const [search, setSearch] = useState('');
  const [topic, setTopic] = useState<HomeTopic | null>(null);
  const [isHelpOpen, setHelpOpen] = useState(false);
  // Without a latest draft there is no progress either, and the status line has to cope with that.
  const progress = latest && getResumeProgress(latest);
  const status = draftStatusLine(latest, progress);

  // Goes on with the latest draft when there is one and otherwise opens the first step. The event
  // is the same in both cases.
  function startOrContinue() {
    captureMeasurementEvent({ name: 'report_start', screenId: 'home', taskId: 'report-flow', outcome: 'started' });
    if (latest) openDraftResume(navigation, latest);
    else resetReportStackToRoute(navigation, 'WhatHappened');
  }

  // Evidence belongs to a draft. Without one the person is taken to the first step of a report,
  // and the toast explains why something else opened than was asked for.
  function addEvidence() {
    if (latest) return resetReportStackToRoute(navigation, 'EvidenceDetail', { draftId: latest.id });
    resetReportStackToRoute(navigation, 'WhatHappened');
    show({ title: TOASTS.startFirstTitle, message: TOASTS.startFirstMessage, variant: 'info' });
  }

  // Looks for a referral draft that was begun and not touched before making another. Tapping twice
  // without filling anything in thus leads to the same draft instead of leaving two empty ones.
  // The draft is stored before the picker opens, because the picker is given only its id.
  async function startReferral() {
    try {
      const unused = (await draftStorage.getAllDrafts()).find(isUntouchedReferral);
      const id = unused?.id ?? draftStorage.generateDraftId();
      if (!unused) await draftStorage.saveDraft({ id, selectedPathway: 'referral', currentStep: 'ReferralPicker' });
      // Reading and saving take time, and the person may have left or the decoy may have come up
      // meanwhile. The draft then stays stored for the next attempt, and no screen opens over what
      // is shown now.
      if (isDecoyHeld() || !navigation.isFocused()) return;
      resetReportStackToRoute(navigation, 'ReferralPicker', { draftId: id });
    } catch {
      show({ title: TOASTS.draftSaveUnavailableTitle, message: TOASTS.draftSaveUnavailableMessage, variant: 'error' });
    }
  }

  // The names are shared: the shortcuts look up their topic here, and a search uses its target as
  // the key.
  const open = {
    support: () => navigation.navigate('Support'),
    cases: () => navigation.navigate('Cases'),
    tips: () => navigation.navigate('TipsRights'),
    learn: () => navigation.navigate('Learn'),
    report: startOrContinue,
  };

  // Used when no target matches the words directly. If Home has lost focus by the time the answer
  // is there, neither the tips nor the message appear.
  async function searchTips(query: string) {
    const isFound = await findsTips(query);
    if (!navigation.isFocused()) return;
    if (isFound) navigation.navigate('TipsRights', { query });
    else show({ title: SEARCH.noMatchTitle, message: SEARCH.noMatchMessage, variant: 'info' });
  }

  function runSearch() {
    const target = searchTarget(search);
    // Whoever looks at the phone later must not read what was looked for.
    if (target !== 'empty') setSearch('');
    // The variable still holds the words of this render although the field was just cleared, so
    // the trimmed text reaches the tips intact.
    if (target === 'empty') show({ title: SEARCH.emptyTitle, message: SEARCH.emptyMessage, variant: 'info' });
    else if (target === 'none') void searchTips(search.trim());
    else open[target]();
  }

  // What the button inside the info modal does, which can differ from the card itself: the report
  // topic adds evidence, and support starts a referral. Topics without an entry do nothing.
  const actions: Partial<Record<HomeTopic, () => void>> = {
    immediate: () => void dial(GBV),
    report: addEvidence,
    support: () => void startReferral(),
    tips: open.tips,
  };
  // The modal goes first and the action follows 120 ms later. The decoy is checked when the timer
  // fires, since it may have come up after the tap.
  function closeThenAct(chosen: HomeTopic) {
    setTopic(null);
    setTimeout(() => {
      if (!isDecoyHeld()) actions[chosen]?.();
    }, MODAL_CLOSE_DELAY_MS);
  }

  const { calls: names } = EMERGENCY_HELP_COPY;
  // Builds one tile for the help sheet, so that the number shown and the number dialled cannot
  // differ.
  const call = (key: string, label: string, number: string, tone: EmergencyHelpCall['tone']): EmergencyHelpCall => ({
    key,
    label,
    number,
    tone,
    onPress: () => void dial(number),
  });

  // In large type it would push immediate help out of sight.
  const tagline = (
    <AppText type="bodyMedium" tone="textSecondary">
      {HOME_COPY.tagline}
    </AppText>
  );
  // Whether quick exit is available decides three things in the help sheet together: the message,
  // the row for leaving and the footnote. They have to change together, or the text would promise
  // a way out that is not drawn. Shortcuts get a key made of width and type size, so turning the
  // phone mounts them anew and their heights are measured again.
  return (
    <DashboardTemplate edges={['left', 'right']} scrollContentStyle={styles.content}>
      <View>
        <AppText accessibilityRole="header" type="headlineMedium">
          {greetingAt(new Date().getHours())}
        </AppText>
        {!isStacked && tagline}
      </View>
      <Input
        accessibilityLabel={SEARCH.placeholder}
        placeholder={searchHint(window)}
        value={search}
        onChangeText={setSearch}
        onSubmitEditing={runSearch}
        returnKeyType="search"
        startAdornment={<Icon name="search-outline" size={20} color={colors.textSecondary} />}
        endAdornment={<IconButton icon="arrow-forward" accessibilityLabel={SEARCH.submitLabel} onPress={runSearch} />}
      />
      <ImmediateHelpCard
        isCompact={isCompact}
        isStacked={isStacked}
        onPress={() => setHelpOpen(true)}
        onInfoPress={() => setTopic('immediate')}
      />
      {isStacked && tagline}
      {/* A draft makes the card higher: until it is known, nothing stands there that could move away. */}
      {isKnown && (
        <>
          <ReportCard
            progress={progress}
            status={status}
            isOutOfReach={isOutOfReach}
            onOpenSaved={hasFinished ? open.cases : undefined}
            isWide={isWide}
            onStart={startOrContinue}
            onAddEvidence={addEvidence}
            onInfoPress={() => setTopic('report')}
          />
          <Shortcuts key={`${window.width}:${window.fontScale}`} drafts={count} open={open} onInfoPress={setTopic} />
          <Touchable onPress={() => setTopic('privacy')} accessibilityLabel={PRIVACY.openLabel} style={styles.privacy}>
            <Icon name="lock-closed-outline" size={16} color={colors.textSecondary} />
            <AppText type="bodySmall" tone="textSecondary" style={styles.privacyText}>
              {PRIVACY.line}{' '}
              <AppText tone="primary" style={{ fontWeight: '700' }}>
                {PRIVACY.link}
              </AppText>
            </AppText>
          </Touchable>
        </>
      )}

      <HomeInfoModal
        topic={topic}
        facts={{
          draftStatus: status,
          providers,
        }}
        onClose={() => setTopic(null)}
        onAction={closeThenAct}
      />
      <EmergencyHelpSheet
        visible={isHelpOpen}
        onClose={() => setHelpOpen(false)}
        title={EMERGENCY_HELP_COPY.title}
        message={quickExitAvailable ? EMERGENCY_HELP_COPY.message : EMERGENCY_HELP_COPY.messageWithoutQuickExit}
        calls={[
          call('gbv', names.gbv, GBV, 'support'),
          call('999', names.police, POLICE, 'critical'),
          call('112', names.emergency, EMERGENCY, 'critical'),
        ]}
        onQuickExit={quickExitAvailable ? () => void quickExit() : undefined}
        footnote={
          quickExitAvailable
            ? EMERGENCY_HELP_COPY.footnote
            : `${EMERGENCY_HELP_COPY.footnote}\n\n${EMERGENCY_HELP_COPY.quickExitOff}`
        }
      />
    </DashboardTemplate>
  );
}

/**
 * Derived from the table above, so that open must offer a way for each shortcut.
 */
type Shortcut = (typeof SHORTCUTS)[number]['topic'];
/**
 * The number of drafts is used only by a description that is a function; plain texts ignore it.
 */
type ShortcutsProps = {
  drafts: number;
  open: Record<Shortcut, () => void>;
  onInfoPress: (topic: Shortcut) => void;
};

/** All as high as the one with the longest text, except in large type, where that leaves much of them empty. */
function Shortcuts({ drafts, open, onInfoPress }: ShortcutsProps) {
  // Grows to the tallest card measured and never shrinks: heights of 72, 88 and 80 end at 88,
  // which then becomes the minimum for each. Only a new mount brings it back to 0. From a type
  // scale of 1.3 on, the cards get no minimum and keep their own height.
  const [height, setHeight] = useState(0);
  const { fontScale } = appearance.useWindow();
  return (
    <View style={styles.shortcuts}>
      {SHORTCUTS.map(({ topic, icon, tone }) => {
        const { title, description, openLabel, moreLabel } = HOME_COPY.shortcuts[topic];
        return (
          <JourneyCard
            key={topic}
            row
            icon={icon}
            tone={tone}
            title={title}
            description={typeof description === 'string' ? description : description(drafts)}
            accessibilityLabel={openLabel}
            infoLabel={moreLabel}
            minHeight={fontScale < 1.3 ? height : undefined}
            onLayout={({ nativeEvent }) => setHeight((before) => Math.max(before, nativeEvent.layout.height))}
            onPress={open[topic]}
            onInfoPress={() => onInfoPress(topic)}
          />
        );
      })}
    </View>
  );
}

/**
 * The privacy line is small text, so a minimum height keeps it large enough to tap. Its text takes
 * the remaining width and wraps beside the lock.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.md, paddingTop: spacing.md },
  shortcuts: { gap: spacing.xs },
  privacy: { minHeight: touchTargets.minimum, flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  privacyText: { flex: 1 },
});
