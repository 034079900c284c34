/*
 * Shows a guide in full and, separately, the list of its sources, each in a sheet that covers most
 * of the window. A sheet is up exactly while its caller passes a value: null renders nothing, so
 * the caller's state opens and closes it. The close icon, the Close button and the sheet's own
 * request to close all end in onClose, which has to clear that state.
 */
import { type ReactNode, useId } from 'react';
import { StyleSheet, View } from 'react-native';
import { MarkdownText } from '~/features/chat/markdown/MarkdownText';
import type { CatalogTip } from '~/features/support/directory/catalogLists';
import { TIPS_COPY as COPY } from '~/i18n/tipsCopy';
import { appearance } from '~/phone/appearance';
import { Badge, Button, IconButton, Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing, typography } from '~/ui/theme/tokens';
import { ButtonIcon, TagBadges, type TipActions, TipButtons } from './TipCards';

/**
 * Derived from the catalog type, so it follows changes there. NonNullable is needed because a tip
 * may have no sources at all.
 */
export type TipSource = NonNullable<CatalogTip['sources']>[number];

type TipDetailSheetProps = { tip: CatalogTip | null; isSaved: boolean; actions: TipActions; onClose: () => void };

export function TipDetailSheet({ tip, isSaved, actions, onClose }: TipDetailSheetProps) {
  if (!tip) return null;
  // Empty when the flag is off, even if steps exist, and when the steps are missing; the steps
  // part is then left out. Two steps become the lines "1. …" and "2. …", which Markdown reads as a
  // numbered list.
  const steps = tip.hasCopySteps ? (tip.copySteps ?? []) : [];
  return (
    <TallSheet
      title={tip.title}
      description={COPY.detailLine(tip.category, tip.updated)}
      closeLabel={COPY.closeDetails}
      onClose={onClose}
    >
      <View style={styles.line}>
        <Badge>{tip.category}</Badge>
        <Badge variant="secondary">{COPY.updated(tip.updated)}</Badge>
      </View>
      <MarkdownText content={tip.body} textStyle={typography.bodyMedium} />
      {tip.tags.length > 0 && (
        <SheetPart title={COPY.topics}>
          <TagBadges tags={tip.tags} />
        </SheetPart>
      )}
      {steps.length > 0 && (
        <SheetPart title={COPY.steps}>
          <MarkdownText
            content={steps.map((step, index) => `${index + 1}. ${step}`).join('\n')}
            textStyle={typography.bodyMedium}
          />
        </SheetPart>
      )}
      <View style={styles.line}>
        <TipButtons tip={tip} isSaved={isSaved} actions={actions} />
        <Button title={COPY.close} variant="secondary" size="sm" onPress={onClose} />
      </View>
    </TallSheet>
  );
}

type TipSourcesSheetProps = {
  /**
   * null means closed. An empty list still opens the sheet, just without rows.
   */
  sources: readonly TipSource[] | null;
  onView: (source: TipSource) => void;
  onClose: () => void;
};

/**
 * Titles serve as keys, so the sources of one guide need different titles. A source without a url
 * is listed by its title but gets no button to view it.
 */
export function TipSourcesSheet({ sources, onView, onClose }: TipSourcesSheetProps) {
  if (!sources) return null;
  return (
    <TallSheet title={COPY.sources} description={COPY.sourcesLine} closeLabel={COPY.closeSources} onClose={onClose}>
      {sources.map((source) => (
        <View key={source.title} style={styles.source}>
          <AppText type="bodyMedium" style={styles.sourceTitle}>
            {source.title}
          </AppText>
          {source.url && (
            <Button
              title={COPY.view}
              about={source.title}
              variant="outline"
              size="sm"
              icon={<ButtonIcon name="open-outline" />}
              onPress={() => onView(source)}
            />
          )}
        </View>
      ))}
      <Button title={COPY.close} variant="secondary" onPress={onClose} />
    </TallSheet>
  );
}

type TallSheetProps = {
  title: string;
  description: string;
  /**
   * The icon has no text, so this label tells a screen reader which sheet it closes. The tests
   * also use it to see whether the details are up.
   */
  closeLabel: string;
  onClose: () => void;
  children: ReactNode;
};

function TallSheet({ title, description, closeLabel, onClose, children }: TallSheetProps) {
  // A window 812 high gives 714.56, rounded down to 714. Set as both height and maximum, it keeps
  // the sheet equally tall for short and long contents.
  const height = Math.floor(appearance.useWindow().height * 0.88);
  // open is fixed, because the sheet leaves when its owner stops rendering it. onOpenChange reacts
  // to false alone, so a report of opening doesn't call onClose.
  return (
    <Sheet key={useId()} open onOpenChange={(open) => !open && onClose()}>
      <SheetContent snapPoints={[1]} style={{ height, maxHeight: height }}>
        <SheetHeader style={styles.header}>
          <View style={styles.titles}>
            <SheetTitle>{title}</SheetTitle>
            <SheetDescription>{description}</SheetDescription>
          </View>
          <IconButton icon="close" variant="secondary" accessibilityLabel={closeLabel} onPress={onClose} />
        </SheetHeader>
        <View style={styles.content}>{children}</View>
      </SheetContent>
    </Sheet>
  );
}

/**
 * The header role lets a screen reader jump from one part of a long guide to the next.
 */
function SheetPart({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.part}>
      <AppText accessibilityRole="header" type="titleSmall">
        {title}
      </AppText>
      {children}
    </View>
  );
}

/**
 * sourceTitle starts from a width of 200 and grows into free room. Where the title and its button
 * don't fit side by side, the row wraps and the button moves below.
 */
const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'flex-start', gap: spacing.sm },
  titles: { flex: 1 },
  content: { gap: spacing.md, paddingBottom: spacing.md },
  part: { gap: spacing.xs },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  source: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.sm },
  sourceTitle: { flexGrow: 1, flexShrink: 1, flexBasis: 200 },
});
