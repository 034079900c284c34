/*
 * Lets a person choose one of the next steps for a report from a group of cards. The options are
 * put together once, when the module loads, from a pathway, an icon and the copy for that pathway.
 * The component holds no choice of its own: it marks the chosen one and reports taps.
 */
import { View } from 'react-native';
import type { ReportPathway } from '~/features/drafts/record/draftRecord';
import { CONSENT_PATHWAY_OPTION_COPY, CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { ChoiceCard } from '~/ui';
import type { IconName } from '~/ui/text/Icon';
import { spacing } from '~/ui/theme/tokens';

const option = (pathway: ReportPathway, icon: IconName) => ({ pathway, icon, ...CONSENT_PATHWAY_OPTION_COPY[pathway] });

/**
 * The order here is the order on screen. A pathway that is missing from this list can't be chosen
 * here, even if the type allows it.
 */
export const CONSENT_PATHWAY_OPTIONS = [
  option('save-private', 'shield-checkmark-outline'),
  option('anonymous-map', 'map-outline'),
  option('referral', 'headset-outline'),
  option('escalate', 'send-outline'),
];

export function PathwayChoices({
  chosen,
  disabled,
  onChoose,
}: {
  /**
   * null leaves all cards unselected. A tap on the card that is already selected still calls
   * onChoose, so the caller has to cope with the same value again.
   */
  chosen: ReportPathway | null;
  disabled: boolean;
  onChoose: (pathway: ReportPathway) => void;
}) {
  return (
    <View accessibilityRole="radiogroup" accessibilityLabel={COPY.groupLabel} style={{ gap: spacing.xs }}>
      {CONSENT_PATHWAY_OPTIONS.map(({ pathway, icon, title, text }) => (
        <ChoiceCard
          key={pathway}
          title={title}
          description={text}
          icon={icon}
          selected={pathway === chosen}
          disabled={disabled}
          accessibilityHint={pathway === chosen ? COPY.selectedHint : COPY.selectHint}
          onPress={() => onChoose(pathway)}
        />
      ))}
    </View>
  );
}
