// Where the person writes. It alone is drawn anew with each letter.
import { type ComponentRef, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { Keyboard, StyleSheet, type TextInput, View } from 'react-native';
import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import { SecondTapShield, shieldForAMoment } from '~/ui/actions/SecondTapShield';
import { Touchable } from '~/ui/actions/Touchable';
import { AppTextInput } from '~/ui/fields/AppTextInput';
import { growsWithText } from '~/ui/fields/growsWithText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, layout, radii, spacing, touchTargets, typography } from '~/ui/theme/tokens';
import type { ComposerText } from '../desk/composerText';

/** The hint fits on one line, and leaves the room to the conversation. What the person writes is as large as they want. */
const LARGEST_HINT = 1.2;

/** The chat begins anew when its person gets an account. That may come by itself, and whoever is typing then types on. */
let lastTypedAt = 0;
const TYPES_ON_MS = 5000;

type ComposerProps = {
  text: ComposerText;
  copy: ChatLegalAidCopy;
  /** False while the phone gives no conversation. */
  isAvailable: boolean;
  isBusy: boolean;
  isEditing: boolean;
  /** The field has lost its focus, or its keyboard was closed. */
  onLeave: () => void;
  onAttach: () => void;
  onSend: () => void;
  onStop: () => void;
};

export function Composer({
  text,
  copy,
  isAvailable,
  isBusy,
  isEditing,
  onLeave,
  onAttach,
  onSend,
  onStop,
}: ComposerProps) {
  const { colors } = useTheme();
  const value = useSyncExternalStore(text.subscribe, text.get);
  const input = useRef<ComponentRef<typeof TextInput>>(null);
  const [isFocused, setFocused] = useState(false);
  const [typesOn] = useState(() => Date.now() - lastTypedAt < TYPES_ON_MS);
  const canWrite = isAvailable && !isBusy;
  const canSend = canWrite && value.trim() !== '';

  useEffect(() => {
    if (!isEditing) return;
    const frame = requestAnimationFrame(() => input.current?.focus());
    return () => cancelAnimationFrame(frame);
  }, [isEditing]);
  // Android leaves the focus where it is when the keyboard closes.
  useEffect(() => {
    const keyboard = Keyboard.addListener('keyboardDidHide', onLeave);
    return () => keyboard.remove();
  }, [onLeave]);

  const placeholder = isEditing
    ? copy.editLatestPromptPlaceholder
    : isAvailable
      ? copy.messagePlaceholder
      : copy.chatUnavailablePlaceholder;

  return (
    <View
      style={[
        styles.box,
        { backgroundColor: colors.surface, borderColor: isFocused ? colors.focusRing : colors.border },
      ]}
    >
      <Touchable
        onPress={onAttach}
        disabled={!canWrite}
        accessibilityLabel={copy.attachEvidence}
        accessibilityState={{ disabled: !canWrite }}
        style={[styles.button, !canWrite && styles.faint]}
      >
        <Icon name="add" size={24} color={canWrite ? colors.primary : colors.textSecondary} />
      </Touchable>
      <AppTextInput
        ref={input}
        multiline
        rows={1}
        value={value}
        autoFocus={typesOn}
        onChangeText={(next) => {
          lastTypedAt = Date.now();
          text.set(next);
        }}
        maxFontSizeMultiplier={value === '' ? LARGEST_HINT : undefined}
        // Stays editable while a reply is being written, because the keyboard would otherwise close.
        editable={isAvailable}
        placeholder={placeholder}
        placeholderTextColor={colors.textSecondary}
        accessibilityLabel={copy.messageInput}
        onFocus={() => setFocused(true)}
        onBlur={() => {
          lastTypedAt = 0;
          setFocused(false);
          onLeave();
        }}
        style={[typography.bodyMedium, styles.input, growsWithText, { color: colors.foreground }]}
      />
      <View>
        {isBusy ? (
          <Touchable
            onPress={onStop}
            accessibilityLabel={copy.stopReply}
            style={[styles.button, styles.send, { backgroundColor: colors.destructive }]}
          >
            <Icon name="stop" size={18} color={colors.destructiveForeground} />
          </Touchable>
        ) : (
          <Touchable
            onPress={onSend}
            disabled={!canSend}
            accessibilityLabel={copy.sendMessage}
            accessibilityState={{ disabled: !canSend }}
            style={[styles.button, styles.send, { backgroundColor: canSend ? colors.primary : colors.surfaceAlt }]}
          >
            <Icon name="arrow-up" size={22} color={canSend ? colors.primaryForeground : colors.textSecondary} />
          </Touchable>
        )}
        <Shield key={isBusy ? 'stop' : 'send'} />
      </View>
    </View>
  );
}

/** "Send" and "Stop" take turns in one place, and a reply ends by itself: no tap may hit the one it wasn't meant for. */
function Shield() {
  useEffect(shieldForAMoment, []);
  return <SecondTapShield />;
}

const styles = StyleSheet.create({
  box: {
    minHeight: 64,
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: spacing.xxs,
    marginHorizontal: layout.screenGutter - spacing.xs,
    marginVertical: spacing.xs,
    padding: spacing.xs - 1,
    borderWidth: borders.standard,
    borderRadius: radii.sheet,
  },
  button: {
    width: touchTargets.minimum,
    height: touchTargets.minimum,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radii.round,
  },
  send: { borderRadius: radii.round },
  faint: { opacity: 0.48 },
  input: {
    flex: 1,
    minHeight: touchTargets.minimum,
    maxHeight: 148,
    paddingHorizontal: spacing.xxs,
    paddingVertical: spacing.sm,
    textAlignVertical: 'center',
    outlineStyle: 'solid',
    outlineWidth: 0,
  },
});
