/*
 * Draws a guide as a card, in one form with a set width for a strip and a fuller form for a list,
 * and supplies the buttons and tags that a guide's details reuse. Both forms hand their content to
 * one shared frame, which makes that content pressable and puts the buttons beneath it. No state
 * is kept here: presses go out through the actions the caller passes in, and the saved mark comes
 * back as a prop. A guide's own data decides whether its copy and sources buttons appear.
 */
import { StyleSheet, View } from 'react-native';
import type { CatalogTip } from '~/features/support/directory/catalogLists';
import { KIT_COPY } from '~/i18n/kitCopy';
import { TIPS_COPY as COPY } from '~/i18n/tipsCopy';
import { Badge, Button, Card } from '~/ui';
import { Touchable } from '~/ui/actions/Touchable';
import { AppText } from '~/ui/text/AppText';
import { Icon, type IconName } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing, typography } from '~/ui/theme/tokens';
import { getTipCategoryStyle, type PriorityTipGuide, previewTip } from './tipsLibrary';
import { useLineLimit } from './useLineLimit';

/**
 * Limits for previewTip, which returns the text to show and whether it was cut. The priority card
 * gets the smaller one, as it has to fit a width set by its caller.
 */
const PRIORITY_PREVIEW_LENGTH = 88;
const LIBRARY_PREVIEW_LENGTH = 165;
/**
 * A guide with 6 tags shows 4 of them on its library card, then a badge with +2.
 */
const SHOWN_TAGS = 4;

/**
 * The handlers return nothing, so a card can't wait for a result or learn of a failure. Whoever
 * implements them has to report both to the user.
 */
export type TipActions = {
  open: (tip: CatalogTip) => void;
  copySteps: (tip: CatalogTip) => void;
  toggleSaved: (id: string) => void;
  showSources: (tip: CatalogTip) => void;
};

type PriorityTipCardProps = {
  guide: PriorityTipGuide;
  tip: CatalogTip;
  width: number;
  actions: TipActions;
  /**
   * Takes no guide, because the caller has already bound it to one: the screen uses it to set the
   * filter to guide.filterId.
   */
  onRelated: () => void;
};

/**
 * Joins two sources: icon, label and preview text come from the guide entry, while title, colours
 * and buttons come from the tip. Next to the related button there is one more at most. A tip with
 * both steps and sources offers only copying here, and its sources are reached through the
 * details.
 */
export function PriorityTipCard({ guide, tip, width, actions, onRelated }: PriorityTipCardProps) {
  const { colors } = useTheme();
  const { color, background } = getTipCategoryStyle(tip, colors);
  return (
    <TipCard
      tip={tip}
      color={color}
      onPress={() => actions.open(tip)}
      width={width}
      buttons={
        <>
          {canCopySteps(tip) ? (
            <Button
              title={COPY.copy}
              about={tip.title}
              variant="outline"
              size="sm"
              icon={<ButtonIcon name="copy-outline" />}
              onPress={() => actions.copySteps(tip)}
            />
          ) : (
            hasSources(tip) && (
              <Button
                title={COPY.sources}
                about={tip.title}
                variant="outline"
                size="sm"
                icon={<ButtonIcon name="open-outline" />}
                onPress={() => actions.showSources(tip)}
              />
            )
          )}
          <Button
            title={COPY.related}
            about={tip.title}
            variant="link"
            size="sm"
            icon={<ButtonIcon name="filter-outline" />}
            onPress={onRelated}
          />
        </>
      }
    >
      <View style={styles.line}>
        <View style={[styles.iconBox, { backgroundColor: background }]}>
          <Icon name={guide.icon} size={18} color={color} />
        </View>
        <AppText style={[styles.label, { color }]}>{guide.label}</AppText>
      </View>
      <Title text={tip.title} />
      <Preview text={guide.helper} limit={PRIORITY_PREVIEW_LENGTH} onMore={() => actions.open(tip)} />
    </TipCard>
  );
}

/**
 * Previews the tip's own body, where the priority card previews the helper text. It passes no
 * width, so the frame adds no width style and the surrounding list decides.
 */
export function LibraryTipCard({ tip, isSaved, actions }: { tip: CatalogTip; isSaved: boolean; actions: TipActions }) {
  const { colors } = useTheme();
  const { color } = getTipCategoryStyle(tip, colors);
  return (
    <TipCard
      tip={tip}
      color={color}
      onPress={() => actions.open(tip)}
      buttons={<TipButtons tip={tip} isSaved={isSaved} actions={actions} />}
    >
      <View style={styles.line}>
        <AppText type="labelMedium" style={{ color }}>
          {tip.category}
        </AppText>
        <AppText type="labelSmall" tone="textSecondary">
          {COPY.updated(tip.updated)}
        </AppText>
      </View>
      <Title text={tip.title} />
      <Preview text={tip.body} limit={LIBRARY_PREVIEW_LENGTH} onMore={() => actions.open(tip)} />
      <TagBadges tags={tip.tags} limit={SHOWN_TAGS} />
    </TipCard>
  );
}

/** What can be done with a guide, on its card and in its details. */
export function TipButtons({ tip, isSaved, actions }: { tip: CatalogTip; isSaved: boolean; actions: TipActions }) {
  // A fragment, so the buttons become direct children of the caller's row and wrap together with
  // what else is in it, such as the Close button in the details. The title passed as about keeps
  // equal buttons on different cards apart by their accessible names.
  return (
    <>
      {canCopySteps(tip) && (
        <Button
          title={COPY.copySteps}
          about={tip.title}
          variant="outline"
          size="sm"
          onPress={() => actions.copySteps(tip)}
        />
      )}
      <Button
        title={isSaved ? COPY.saved : COPY.save}
        about={tip.title}
        variant="outline"
        size="sm"
        icon={<ButtonIcon name={isSaved ? 'bookmark' : 'bookmark-outline'} />}
        onPress={() => actions.toggleSaved(tip.id)}
      />
      {hasSources(tip) && (
        <Button
          title={COPY.sources}
          about={tip.title}
          variant="link"
          size="sm"
          onPress={() => actions.showSources(tip)}
        />
      )}
    </>
  );
}

/**
 * Without a limit, slice takes the whole list and the +n badge stays away. Tags double as keys, so
 * they must be distinct within one guide.
 */
export function TagBadges({ tags, limit = tags.length }: { tags: readonly string[]; limit?: number }) {
  // An empty row would still get the parent's gap, so a guide without tags renders nothing.
  if (tags.length === 0) return null;
  return (
    <View style={styles.tags}>
      {tags.slice(0, limit).map((tag) => (
        <Badge key={tag} variant="secondary" size="sm">
          {tag}
        </Badge>
      ))}
      {tags.length > limit && (
        <Badge variant="secondary" size="sm">
          {`+${tags.length - limit}`}
        </Badge>
      )}
    </View>
  );
}

export function ButtonIcon({ name }: { name: IconName }) {
  const { colors } = useTheme();
  return <Icon name={name} size={16} color={colors.primary} />;
}

/**
 * The flag alone is not enough, since the steps themselves may be undefined.
 */
const canCopySteps = (tip: CatalogTip) => tip.hasCopySteps && tip.copySteps !== undefined;
/**
 * A missing list counts as 0, so undefined and an empty list both hide the sources button.
 */
const hasSources = (tip: CatalogTip) => (tip.sources?.length ?? 0) > 0;

type TipCardProps = {
  tip: CatalogTip;
  color: string;
  width?: number;
  onPress: () => void;
  /** Below what opens the guide, not inside it: a screen reader finds no button within a button. */
  buttons: React.ReactNode;
  children: React.ReactNode;
};

/**
 * The card itself can't be pressed, only the area around children. Its accessible label names the
 * guide to open, so it doesn't depend on the texts inside.
 */
function TipCard({ tip, color, width, onPress, buttons, children }: TipCardProps) {
  return (
    <Card style={width !== undefined && { width }}>
      <View style={[styles.bar, { backgroundColor: color }]} />
      <Touchable
        accessibilityLabel={COPY.openTip(tip.title)}
        accessibilityHint={KIT_COPY.openHint}
        onPress={onPress}
        style={styles.body}
      >
        {children}
      </Touchable>
      <View style={[styles.actions, styles.foot]}>{buttons}</View>
    </Card>
  );
}

/**
 * The wish for 2 lines goes through useLineLimit, which has the last word on the limit, instead of
 * straight to numberOfLines.
 */
function Title({ text }: { text: string }) {
  const atMost = useLineLimit();
  return (
    <AppText numberOfLines={atMost(2)} type="titleSmall">
      {text}
    </AppText>
  );
}

/**
 * The word for more is a text nested in the text, so it runs on right after the cut instead of
 * starting a new row. Both callers give it the same action as the card's own press.
 */
function Preview({ text, limit, onMore }: { text: string; limit: number; onMore: () => void }) {
  const preview = previewTip(text, limit);
  return (
    <AppText type="bodyS" tone="textSecondary">
      {preview.text}
      {preview.isCut && (
        <AppText onPress={onMore} tone="primary">
          {COPY.more}
        </AppText>
      )}
    </AppText>
  );
}

/**
 * The bar is 4 wide and placed absolutely, so it takes no room in the layout. body and foot
 * therefore add 4 to their left padding; change the three together, or the contents shift against
 * the bar.
 */
const styles = StyleSheet.create({
  bar: { position: 'absolute', top: 0, bottom: 0, left: 0, width: 4 },
  body: { flexGrow: 1, gap: spacing.xs, padding: spacing.md, paddingBottom: spacing.xs, paddingLeft: spacing.md + 4 },
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: spacing.sm },
  iconBox: { width: 32, height: 32, borderRadius: radii.xs, alignItems: 'center', justifyContent: 'center' },
  label: { ...typography.overline, textTransform: 'uppercase', flexShrink: 1 },
  tags: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  actions: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: spacing.xs },
  foot: { padding: spacing.md, paddingTop: 0, paddingLeft: spacing.md + 4 },
});
