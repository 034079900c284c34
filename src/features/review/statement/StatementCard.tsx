/*
 * Shows the statement either to be read or to be edited, depending on whether `review` holds a
 * text in progress. Reading works on the compiled `statement`, while changes go through `review`:
 * typing, saving, cleaning and inserting a sentence. Masking happens on the way to the screen and
 * leaves the text itself as it is. From the reader, two windows open on top: one offers sentences
 * from transcripts, the other sets the first text beside the present one.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { notify } from '~/core/dialogs/dialogs';
import { STATEMENT_REVIEW_COPY } from '~/i18n/statementCopy';
import { Badge, Button, Card, CardContent, CardHeader, CardTitle, InfoModal, InfoModalSection, Textarea } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { borders, radii, spacing, touchTargets } from '~/ui/theme/tokens';
import { maskStatement } from './maskStatement';
import type { CompiledStatement } from './statementCompiler';
import { formatStatementTagLabel } from './statementLabels';
import type { StatementReview } from './useStatementReview';

const COPY = STATEMENT_REVIEW_COPY.draft;

export function StatementCard({ review, statement }: { review: StatementReview; statement: CompiledStatement }) {
  // Compared with `null` and not by truth: somebody who deletes all the text has an empty string
  // here and must stay in the editor.
  const isEditing = review.edited !== null;
  // Kept here, so that it outlasts the editor.
  const [isMasked, setMasked] = useState(false);
  return (
    <Card variant="outlined">
      <CardHeader style={styles.header}>
        <CardTitle variant="small">{COPY.title}</CardTitle>
        <Badge variant="secondary">{COPY.badge}</Badge>
      </CardHeader>
      <CardContent style={styles.content}>
        {isEditing ? (
          <Editor review={review} />
        ) : (
          <Reader review={review} statement={statement} isMasked={isMasked} setMasked={setMasked} />
        )}
      </CardContent>
    </Card>
  );
}

/**
 * Holds no text of its own: each keystroke goes to `review.edit` and comes back as `edited`.
 * Cancelling passes `null`, which is what brings the reader back. The fallback to an empty text
 * serves the type, since the card shows the editor just when `edited` is not `null`.
 */
function Editor({ review }: { review: StatementReview }) {
  return (
    <>
      <Textarea
        accessibilityLabel={COPY.content}
        placeholder={COPY.placeholder}
        rows={10}
        autoFocus
        value={review.edited ?? ''}
        onChangeText={review.edit}
      />
      <View style={styles.buttons}>
        <Button title={COPY.save} loading={review.isSaving} onPress={() => void review.saveChanges()} />
        <Button title={COPY.cancel} variant="outline" onPress={() => review.edit(null)} />
      </View>
    </>
  );
}

/**
 * The card owns this state and hands it down, because the reader is unmounted during editing and
 * would forget it.
 */
type Mask = { isMasked: boolean; setMasked: (isMasked: boolean) => void };
type ReaderProps = { review: StatementReview; statement: CompiledStatement } & Mask;

/** Nothing here can be marked: Android would keep it on the clipboard, behind the calculator. */
function Reader({ review, statement, isMasked, setMasked }: ReaderProps) {
  const { colors } = useTheme();
  // One value for both windows, so they can never be open together. The transcripts are not opened
  // when there are no suggestions: a message says so instead of an empty window.
  const [open, setOpen] = useState<'transcripts' | 'compare' | null>(null);
  const { content, wordCount, readingTime, timestamp, tags, isEdited } = statement;
  const close = () => setOpen(null);
  // For display alone. The edit button passes on the plain `content`, as a masked text in the
  // editor would be saved over the real one. The word count and reading time also stay those of
  // the statement, masked or not.
  const shown = (text: string) => (isMasked ? maskStatement(text) : text);
  return (
    <>
      <View style={styles.header}>
        <AppText type="labelMedium" tone="textSecondary">
          {COPY.content}
        </AppText>
        <Button
          title={isMasked ? COPY.masked : COPY.showMasked}
          variant="ghost"
          size="sm"
          icon={<Icon name={isMasked ? 'eye-off-outline' : 'eye-outline'} size={18} color={colors.primary} />}
          onPress={() => setMasked(!isMasked)}
        />
      </View>
      <AppText type="bodyMedium">{shown(content)}</AppText>
      <AppText type="caption" tone="textSecondary">
        {[COPY.words(wordCount), COPY.readTime(readingTime), timestamp].join(' · ')}
      </AppText>
      {tags.length > 0 && (
        <View style={styles.buttons}>
          {tags.map((tag) => (
            <Badge key={tag} variant="outline">
              {formatStatementTagLabel(tag)}
            </Badge>
          ))}
          {isEdited && <Badge variant="secondary">{COPY.edited}</Badge>}
        </View>
      )}
      <Button title={COPY.edit} fullWidth onPress={() => review.edit(content)} />
      <View style={styles.buttons}>
        <Button
          title={COPY.insert}
          variant="outline"
          size="sm"
          onPress={() =>
            review.suggestions.length > 0 ? setOpen('transcripts') : void notify(STATEMENT_REVIEW_COPY.noTranscript)
          }
        />
        <Button title={COPY.clean} variant="outline" size="sm" onPress={review.cleanFormat} />
        <Button title={COPY.compare} variant="outline" size="sm" onPress={() => setOpen('compare')} />
      </View>
      {open === 'transcripts' && <Transcripts review={review} onClose={close} />}
      {open === 'compare' && <Compare before={shown(review.firstText)} now={shown(content)} onClose={close} />}
    </>
  );
}

/**
 * Offers each suggestion as a button of its own. The sentence is its key as well, so the
 * suggestions must differ from each other.
 */
function Transcripts({ review, onClose }: { review: StatementReview; onClose: () => void }) {
  const { colors } = useTheme();
  const { title, description } = STATEMENT_REVIEW_COPY.transcripts;
  return (
    <InfoModal visible title={title} description={description} onClose={onClose}>
      {review.suggestions.map((sentence) => (
        <Touchable
          key={sentence}
          accessibilityLabel={sentence}
          onPress={() => {
            // A tap takes one sentence and ends the choice; for another, the window has to be
            // opened again.
            onClose();
            review.insert(sentence);
          }}
          style={[styles.sentence, { borderColor: colors.border }]}
        >
          <AppText type="bodySmall">{sentence}</AppText>
        </Touchable>
      ))}
    </InfoModal>
  );
}

/**
 * Shows both texts as it gets them. The reader has to mask them beforehand, and does so for both,
 * or the window would reveal what the card behind it hides.
 */
function Compare({ before, now, onClose }: { before: string; now: string; onClose: () => void }) {
  const { title, original, current } = STATEMENT_REVIEW_COPY.compare;
  return (
    <InfoModal visible title={title} closeLabel={STATEMENT_REVIEW_COPY.close} onClose={onClose}>
      <InfoModalSection title={original}>
        <AppText type="bodySmall">{before}</AppText>
      </InfoModalSection>
      <InfoModalSection title={current}>
        <AppText type="bodySmall">{now}</AppText>
      </InfoModalSection>
    </InfoModal>
  );
}

/**
 * Rows wrap, so that long labels or large type move buttons and badges to the next line instead of
 * squeezing them. Sentences keep the minimum height for touch, however short they are.
 */
const styles = StyleSheet.create({
  header: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: spacing.xs,
  },
  content: { gap: spacing.sm },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  sentence: {
    minHeight: touchTargets.minimum,
    justifyContent: 'center',
    padding: spacing.sm,
    borderWidth: borders.standard,
    borderRadius: radii.sm,
  },
});
