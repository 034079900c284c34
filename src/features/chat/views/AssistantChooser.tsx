// Where replies may come from: the model on this phone, online, or basic answers, each with what can be done about it.
import { Children, type ReactNode } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { LOCAL_AI_MIN_RAM_GB } from '~/features/localAi/deviceFacts';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import type { OnlineAssistantCopy } from '~/i18n/onlineAssistantCopy';
import { Badge, Button } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { SteadyText } from '~/ui/text/SteadyText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing } from '~/ui/theme/tokens';
import type { AssistantSetupState } from '../setup/assistantSetupState';
import { localSetupActionLabel, localStatusText } from '../setup/localModelLabels';
import { formatGib } from '../setup/modelSizes';
import type { AssistantChooserActions } from '../setup/useAssistantChooser';
import type { LocalModel } from '../setup/useLocalModel';
import { SetupCard } from './SetupCard';

/**
 * 'setup' draws the options in a card with a title and an intro, while 'sheet' draws only the
 * options. BasicOption reads it too, to decide whether it needs a button of its own.
 */
export type AssistantChooserForm = 'setup' | 'sheet';

export type AssistantChooserProps = {
  form: AssistantChooserForm;
  setupState: AssistantSetupState;
  model: LocalModel;
  actions: AssistantChooserActions;
  copy: ChatLegalAidCopy;
  onlineCopy: OnlineAssistantCopy;
  /** The open conversation never leaves this phone by itself. */
  isLocalConversation: boolean;
};

/**
 * Builds the list of options once and then picks the frame around it. The phone and online options
 * are drawn in either form, with their own words for when they can't be used, but the basic one
 * appears only while setupState.actions.useBasic is set. Each option gets the whole set of props
 * and takes what it needs.
 */
export function AssistantChooser(props: AssistantChooserProps) {
  const { form, setupState, onlineCopy } = props;
  const texts = onlineCopy.chat.model;
  const options = (
    <>
      <PhoneOption {...props} />
      <OnlineOption {...props} />
      {setupState.actions.useBasic && <BasicOption {...props} />}
    </>
  );
  // This form shows no title of its own, so the title is given as a label for screen readers only.
  if (form === 'sheet') {
    return (
      <View aria-label={texts.title} style={styles.column}>
        {options}
      </View>
    );
  }
  return (
    <SetupCard label={texts.title}>
      <AppText accessibilityRole="header" type="titleMedium">
        {texts.title}
      </AppText>
      <AppText type="bodyS" tone="textSecondary">
        {texts.setupIntro}
      </AppText>
      {options}
    </SetupCard>
  );
}

/**
 * Two sources meet here: setupState.choice.local decides which text, bar and button are shown, and
 * model supplies the sizes, the byte counts and the error text.
 */
function PhoneOption({ setupState, model, actions, copy, onlineCopy }: AssistantChooserProps) {
  const { colors } = useTheme();
  const texts = onlineCopy.chat.model;
  const { local, onlineAnswersNext } = setupState.choice;
  const { status } = model;
  const { percent } = local;
  // Must come before the table of texts below, which has no entry for 'unavailable', so the lookup
  // would find nothing to call. Without a title Option leaves out its whole header, so the icon
  // isn't drawn here either.
  if (local.status === 'unavailable') {
    return (
      <Option icon="phone-portrait-outline">
        <Detail>{texts.localUnavailable}</Detail>
      </Option>
    );
  }

  // When the exact size can't be written out, the copy's own words for an unknown size take its
  // place.
  const size = formatGib(model.descriptor.exactSizeBytes) ?? copy.setup.unknownExactSize;
  // Falls back to the download size, so the sentence about space is complete even when the storage
  // needed can't be written out.
  const free = formatGib(model.descriptor.storageRequiredBytes) ?? size;
  const facts = texts.localFacts(size, free, LOCAL_AI_MIN_RAM_GB);
  // Three cases, in this order. If the next action is 'load', the model's general status text is
  // used. Without an error text, a general sentence is followed by the size facts. Otherwise the
  // error itself is told, with the progress behind it: 40 percent adds " (40%)", and 0 adds
  // nothing.
  const describeError = () => {
    if (local.action === 'load') return localStatusText(model, copy);
    if (!status.error) return `${texts.localError} ${facts}`;
    return texts.localErrorDetail(status.error) + (percent > 0 ? ` (${percent}%)` : '');
  };
  // The entries are functions, so only the text of the current status is built. A new status needs
  // an entry here, or the call at the end fails.
  const detail = {
    ready: () => texts.localReady,
    downloading: () => texts.localDownloading(percent),
    paused: () => `${texts.localPaused(percent)} ${facts}`,
    preparing: () => texts.localPreparing,
    error: describeError,
    not_downloaded: () => facts,
  }[local.status]();

  // A download that broke off keeps its bar, so the person sees how much is already there. An
  // error at 40 percent shows it, but the same error at 0 percent, or with the model fully
  // downloaded, does not.
  const isUnfinished = local.status === 'error' && percent > 0 && !status.modelDownloaded;
  const showsProgress = local.status === 'downloading' || local.status === 'paused' || isUnfinished;
  // The line with the bytes needs both texts. If either is empty, the bar stands alone.
  const received = formatGib(status.receivedBytes);
  const total = formatGib(status.totalBytes);
  // In these states the phone is busy with the model, so no main button is offered. The same holds
  // until model.appReady is true.
  const isAtWork = ['checking', 'verifying', 'configuring'].includes(status.state);
  const action = isAtWork || !model.appReady ? undefined : local.action;
  // Apart from 'load', the name of an action is also the key of its label in texts, so a new
  // action needs a text of the same name. Without an action the label stays undefined and the
  // button is left out. Whatever the label says, a press calls the same chooseLocalModel.
  const label = action === 'load' ? localSetupActionLabel(model, copy) : action && texts[action];
  const icon: IconName = action === 'pause' ? 'pause' : action === 'load' ? 'play' : 'cloud-download-outline';
  return (
    <Option
      icon="phone-portrait-outline"
      title={texts.localTitle}
      tag={local.status === 'ready' && !onlineAnswersNext ? texts.inUse : undefined}
    >
      {local.status === 'downloading' ? (
        // The buttons below stay where they are when the number grows longer.
        <SteadyText longest={texts.localDownloading(100)} type="bodyS" tone="textSecondary">
          {detail}
        </SteadyText>
      ) : (
        <Detail>{detail}</Detail>
      )}
      {showsProgress && (
        <View style={styles.progress}>
          <View
            accessible
            accessibilityRole="progressbar"
            accessibilityValue={{ min: 0, max: 100, now: percent }}
            aria-label={texts.localTitle}
            style={[styles.track, { backgroundColor: colors.surfaceAlt }]}
          >
            <View style={[styles.bar, { width: `${percent}%`, backgroundColor: colors.primary }]} />
          </View>
          {received && total && (
            <AppText type="labelSmall" tone="textSecondary" style={styles.bytes}>
              {`${received} / ${total}`}
            </AppText>
          )}
        </View>
      )}
      {local.status === 'preparing' && (
        <ActivityIndicator size="small" color={colors.primary} aria-hidden style={styles.spinner} />
      )}
      <Actions>
        {label && <MainButton title={label} icon={icon} onPress={actions.chooseLocalModel} />}
        {setupState.actions.cancelDownload && (
          <StopButton title={copy.setup.cancelDownloadAction} onPress={actions.cancelDownload} />
        )}
        {setupState.actions.usePhone && onlineAnswersNext && (
          <MainButton title={texts.useThisPhone} onPress={actions.usePhoneReplies} />
        )}
      </Actions>
    </Option>
  );
}

/**
 * Maps a reason to the key of its text. "as const" keeps the values as exact keys, so the compiler
 * can check the lookup in texts.
 */
const REASONS = {
  needs_account: 'needsAccount',
  needs_connection: 'needsConnection',
  offline: 'offline',
  unavailable: 'unavailable',
} as const;

/**
 * A reason why online answers can't be had replaces the description, but not the buttons: those
 * depend on setupState.actions alone.
 */
function OnlineOption({ setupState, actions, onlineCopy }: AssistantChooserProps) {
  const { colors } = useTheme();
  const texts = onlineCopy.chat.model;
  const { id, choice, onlineReason, waitingForDownload } = setupState;
  const { status } = choice.online;
  // The id is checked as well, so 'ready-online' counts as on even when the status says neither
  // 'active' nor 'standby'.
  const isOn = status === 'active' || status === 'standby' || id === 'ready-online';
  const state = status === 'standby' ? texts.onlineStandby : texts.onlineActive;
  // Empty when online answers are off and no download is awaited. The space that joins it to the
  // description is then trimmed away below.
  const lead = isOn ? state : waitingForDownload ? texts.useOnlineMeanwhileNote : '';
  // useOnline and useOnlineMeanwhile share one button and one handler. If both are set, the label
  // about the download wins.
  const { useOnline, useOnlineMeanwhile, alwaysOnline, stopOnline } = setupState.actions;
  return (
    <Option icon="cloud-outline" title={texts.onlineTitle} tag={choice.onlineAnswersNext ? texts.inUse : undefined}>
      {onlineReason ? (
        <View style={styles.reason}>
          <Icon name="information-circle-outline" size={18} color={colors.textSecondary} />
          <Detail style={styles.grow}>{texts[REASONS[onlineReason]]}</Detail>
        </View>
      ) : (
        <Detail>{`${lead} ${texts.onlineDetail}`.trim()}</Detail>
      )}
      <Actions>
        {(useOnline || useOnlineMeanwhile) && (
          <MainButton
            title={useOnlineMeanwhile ? texts.useOnlineWhileDownloading : texts.useOnlineNow}
            icon="cloud-outline"
            onPress={actions.chooseOnlineReplies}
          />
        )}
        {alwaysOnline && <MainButton title={texts.alwaysOnline} onPress={actions.chooseAlwaysOnline} />}
        {stopOnline && <StopButton title={texts.stopOnline} onPress={actions.stopOnlineReplies} />}
      </Actions>
    </Option>
  );
}

/**
 * When basic answers are the main choice, the setup form shows a note and no button here, while
 * the sheet shows the main button. When they are not, both forms show the quiet button.
 */
function BasicOption({ form, setupState, actions, onlineCopy, isLocalConversation }: AssistantChooserProps) {
  const texts = onlineCopy.chat.model;
  const { basicIsPrimary } = setupState;
  /** Then its button stands above everything that can't answer now. */
  const isFirst = form === 'setup' && basicIsPrimary;
  return (
    <Option icon="document-text-outline" title={texts.basicTitle}>
      {isFirst && <Detail>{texts.nothingElseNote}</Detail>}
      <Detail>{texts.basicDetail}</Detail>
      {isLocalConversation && <Detail>{texts.basicLocalNote}</Detail>}
      <Actions>
        {!isFirst && basicIsPrimary && <MainButton title={texts.continueBasic} onPress={actions.chooseBasicAnswers} />}
        {!basicIsPrimary && (
          <Button title={texts.useBasic} variant="ghost" flush onPress={actions.chooseBasicAnswers} />
        )}
      </Actions>
    </Option>
  );
}

/**
 * A tag does two things: it adds the badge and colours the border. The badge sits in the header,
 * so it needs a title as well.
 */
function Option({ icon, title, tag, children }: { icon: IconName; title?: string; tag?: string; children: ReactNode }) {
  const { colors } = useTheme();
  return (
    <View style={[styles.option, { borderColor: tag ? colors.primary : colors.divider }]}>
      {title && (
        <View style={styles.header}>
          <Icon name={icon} size={20} color={colors.primary} />
          <AppText accessibilityRole="header" type="titleSmall" style={styles.grow}>
            {title}
          </AppText>
          {tag && <Badge size="sm">{tag}</Badge>}
        </View>
      )}
      {children}
    </View>
  );
}

/** Takes no room while there is nothing to press. */
function Actions({ children }: { children: ReactNode }) {
  // toArray drops null, undefined and booleans, so a row whose conditions are all false counts as
  // 0 and leaves no empty View, which would still cost a gap in the column.
  return Children.toArray(children).length > 0 && <View style={styles.actions}>{children}</View>;
}

/**
 * Takes exactly one string, which is why callers join their sentences in a template first.
 */
function Detail({ children, style }: { children: string; style?: object }) {
  return (
    <AppText type="bodyS" tone="textSecondary" style={style}>
      {children}
    </AppText>
  );
}

function MainButton({ title, icon, onPress }: { title: string; icon?: IconName; onPress: () => void }) {
  const { colors } = useTheme();
  return (
    <Button
      title={title}
      size="sm"
      icon={icon && <Icon name={icon} size={18} color={colors.primaryForeground} />}
      onPress={onPress}
    />
  );
}

/** Takes something back, and looks like it. */
function StopButton({ title, onPress }: { title: string; onPress: () => void }) {
  // The label is drawn as a child to get the destructive tone, so the name for screen readers is
  // passed separately.
  return (
    <Button variant="ghost" size="sm" accessibilityLabel={title} flush onPress={onPress}>
      <AppText type="button" tone="destructive" style={styles.stopText}>
        {title}
      </AppText>
    </Button>
  );
}

const styles = StyleSheet.create({
  column: { gap: spacing.sm },
  option: { gap: spacing.xs, padding: spacing.sm, borderWidth: borders.standard, borderRadius: radii.input },
  header: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  grow: { flex: 1 },
  reason: { flexDirection: 'row', gap: spacing.xs },
  progress: { gap: spacing.xxs },
  track: { height: 10, borderRadius: radii.round, overflow: 'hidden' },
  bar: { height: '100%', borderRadius: radii.round },
  bytes: { textAlign: 'right' },
  spinner: { alignSelf: 'flex-start' },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  stopText: { flexShrink: 1, textAlign: 'center' },
});
