/*
 * Shows a code derived from the statement's text and lets the person copy it. The code is worked
 * out from `content` at each render, so it follows the text handed in, and each tap on the button
 * ends in a dialog that tells how the copying went.
 */
import { StyleSheet, View } from 'react-native';
import { copyText } from '~/core/copyText';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import { notify } from '~/core/dialogs/dialogs';
import { STATEMENT_REVIEW_COPY } from '~/i18n/statementCopy';
import { IconButton, TitledCard } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing } from '~/ui/theme/tokens';
import { statementCheckCode } from './useStatementReview';

const COPY = STATEMENT_REVIEW_COPY.code;

export function CheckCodeCard({ content }: { content: string }) {
  const code = statementCheckCode(content);

  async function copy() {
    try {
      // Just the copying stands in the `try`. The `return` after a failure keeps the message of
      // success from following the one of failure.
      await copyText(code);
    } catch (error) {
      noteFailure('statement hash copy failed', error);
      await notify(COPY.copyFailed);
      return;
    }
    await notify({ title: COPY.copied.title, message: COPY.copied.message(code) });
  }

  return (
    <TitledCard variant="outlined" title={COPY.title} description={COPY.description} contentStyle={styles.content}>
      <View style={styles.line}>
        <AppText numberOfLines={2} type="bodySmall" style={styles.code}>
          {code}
        </AppText>
        <IconButton icon="copy-outline" accessibilityLabel={COPY.copy} onPress={() => void copy()} />
      </View>
      <AppText type="caption" tone="textSecondary">
        {COPY.note}
      </AppText>
    </TitledCard>
  );
}

/**
 * `flex: 1` gives the code the width that the button leaves, and `minWidth: 0` lets it shrink
 * below its unbroken length.
 */
const styles = StyleSheet.create({
  content: { gap: spacing.xs },
  line: { flexDirection: 'row', alignItems: 'center', gap: spacing.xs },
  code: { flex: 1, minWidth: 0, fontFamily: 'monospace' },
});
