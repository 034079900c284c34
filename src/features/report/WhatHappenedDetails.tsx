// The second page of the first step: everything here can be left out.
import { StyleSheet, View } from 'react-native';
import { CONTEXT_TAG_COPY, WHAT_HAPPENED_COPY as COPY, IMPACT_LEVEL_COPY } from '~/i18n/reportCopy';
import { Badge, Card, CardContent, Checkbox, Chip, ChoiceCard, InfoModalBullet, Textarea } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { AppText } from '~/ui/text/AppText';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { radii, spacing } from '~/ui/theme/tokens';
import { ImmediateSupportNotice } from './ImmediateSupportNotice';
import { ReportStepHeader } from './ReportStepHeader';
import { CONTEXT_TAGS, followUpPrompts, IMPACT_LEVELS, toggleId, type WhatHappenedForm } from './whatHappenedForm';

/**
 * Counted in characters, as `form.description.length` is, not in words. The field accepts no more
 * than this, and the `fieldFull` text appears on reaching it: at 999 characters there is no error,
 * at 1000 there is.
 */
const MOST_WORDS = 1000;
/**
 * Works the same way for the note on the impact. The note about witnesses has no limit here.
 */
const MOST_IMPACT_WORDS = 500;

type WhatHappenedDetailsProps = {
  /**
   * Nothing is kept in this component: every field shows what the form holds, so an edit becomes
   * visible only when the owner passes a new form down.
   */
  form: WhatHappenedForm;
  /**
   * Takes a function that returns just the fields that differ. The context tags are toggled on the
   * form handed to that function, not on the rendered `form`, which may lag behind when two chips
   * are tapped in quick succession: the second tap would then drop the first tag.
   */
  change: (makeChange: (form: WhatHappenedForm) => Partial<WhatHappenedForm>) => void;
};

/**
 * Unticking the witnesses box hides its note, but sends no change for `witnessDetails`, so this
 * page never clears words already written there. The support notice comes last, right below the
 * box that calls it up, so nothing else on the page moves when it appears.
 */
export function WhatHappenedDetails({ form, change }: WhatHappenedDetailsProps) {
  const { colors } = useTheme();
  // Follows from the patterns in the form; when there are no prompts, the whole box with its badge
  // is left out. The text of a prompt is also its key, so no two prompts may read the same.
  const prompts = followUpPrompts(form.patterns);
  const { words, witnesses, impact, support } = COPY;
  // A fragment, not a View: the headings and cards become direct children of the container around
  // this component, and a gap set there falls between them.
  return (
    <>
      <ReportStepHeader eyebrow={COPY.optionalEyebrow} title={COPY.detailsTitle} helper={COPY.detailsHelper} />
      <Card>
        <CardContent>
          <Textarea
            label={words.label}
            placeholder={words.placeholder}
            helperText={words.count(form.description.length)}
            error={form.description.length >= MOST_WORDS ? COPY.fieldFull : undefined}
            rows={5}
            maxLength={MOST_WORDS}
            value={form.description}
            onChangeText={(description) => change(() => ({ description }))}
          />
        </CardContent>
      </Card>
      <Card>
        <CardContent style={styles.group}>
          <AppText type="label" tone="textSecondary">
            {COPY.contextLabel}
          </AppText>
          <View style={styles.chips}>
            {CONTEXT_TAGS.map((tag) => (
              <Chip
                key={tag}
                label={CONTEXT_TAG_COPY[tag]}
                selected={form.contextTags.includes(tag)}
                onPress={() => change(({ contextTags }) => ({ contextTags: toggleId(contextTags, tag) }))}
              />
            ))}
          </View>
        </CardContent>
      </Card>
      <Card>
        <CardContent style={styles.group}>
          <Checkbox
            label={witnesses.label}
            description={witnesses.description}
            checked={form.witnesses}
            onCheckedChange={(checked) => change(() => ({ witnesses: checked }))}
          />
          {form.witnesses && (
            <Textarea
              label={witnesses.noteLabel}
              placeholder={witnesses.notePlaceholder}
              helperText={witnesses.noteHelper}
              rows={3}
              value={form.witnessDetails}
              onChangeText={(witnessDetails) => change(() => ({ witnessDetails }))}
            />
          )}
        </CardContent>
      </Card>
      {prompts.length > 0 && (
        <View style={[styles.prompts, { backgroundColor: colors.surfaceAlt }]}>
          <Badge variant="outline">{COPY.prompts}</Badge>
          {prompts.map((prompt) => (
            <InfoModalBullet key={prompt}>{prompt}</InfoModalBullet>
          ))}
        </View>
      )}

      <ReportStepHeader eyebrow={COPY.optionalEyebrow} title={impact.title} helper={impact.helper} />
      <View role="radiogroup" accessibilityLabel={impact.groupLabel} style={styles.choices}>
        {IMPACT_LEVELS.map((level) => {
          // `severity` can hold a level that nobody chose, so it isn't enough by itself. Until
          // `isSeverityGiven` is true no card looks selected. A press sets both in one change;
          // with `severity` alone the first press would show nothing.
          const isSelected = form.isSeverityGiven && form.severity === level;
          return (
            <ChoiceCard
              key={level}
              title={IMPACT_LEVEL_COPY[level].label}
              description={IMPACT_LEVEL_COPY[level].description}
              selected={isSelected}
              accessibilityHint={isSelected ? impact.selectedHint : impact.hint}
              onPress={() => change(() => ({ severity: level, isSeverityGiven: true }))}
            />
          );
        })}
      </View>
      <Card>
        <CardContent>
          <Textarea
            label={impact.noteLabel}
            placeholder={impact.notePlaceholder}
            helperText={impact.noteHelper}
            error={form.impact.length >= MOST_IMPACT_WORDS ? COPY.fieldFull : undefined}
            rows={3}
            maxLength={MOST_IMPACT_WORDS}
            value={form.impact}
            onChangeText={(text) => change(() => ({ impact: text }))}
          />
        </CardContent>
      </Card>
      <Card>
        <CardContent>
          <Checkbox
            variant="destructive"
            label={support.label}
            description={support.description}
            checked={form.immediateHelp}
            onCheckedChange={(immediateHelp) => change(() => ({ immediateHelp }))}
          />
        </CardContent>
      </Card>
      {form.immediateHelp && (
        <BroughtIntoView says={support.title}>
          <ImmediateSupportNotice />
        </BroughtIntoView>
      )}
    </>
  );
}

/**
 * These styles only space what lies inside a group; the distance between the cards is left to the
 * surrounding container.
 */
const styles = StyleSheet.create({
  group: { gap: spacing.sm },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
  choices: { gap: spacing.xs },
  prompts: { gap: spacing.xs, padding: spacing.md, borderRadius: radii.card },
});
