/*
 * Lists the retention policies as choice cards, of which the manual one can be pressed and the two
 * timed ones are shown as unavailable. The card keeps no choice of its own: policy comes in from
 * the parent, a press goes out through onChoose, and the selection moves when the parent passes
 * the new policy back.
 */
import { StyleSheet, View } from 'react-native';
import { RETENTION_COPY as COPY } from '~/i18n/privacyCopy';
import { Badge, ChoiceCard } from '~/ui';
import { Icon } from '~/ui/text/Icon';
import { useTheme } from '~/ui/theme/ThemeProvider';
import { spacing } from '~/ui/theme/tokens';
import { MANUAL_RETENTION, type PrivacyRetentionPolicyId } from '../retentionPreference';
import { Line, PrivacyCard } from './PrivacyCard';

/**
 * The order here is the order on the screen. Each id is also a key of COPY.names, so a new one
 * needs a name there.
 */
const POLICIES: readonly PrivacyRetentionPolicyId[] = ['local-30-days-v1', 'local-90-days-v1', MANUAL_RETENTION];

type RetentionCardProps = { policy: PrivacyRetentionPolicyId; onChoose: (policy: PrivacyRetentionPolicyId) => void };

export function RetentionCard({ policy, onChoose }: RetentionCardProps) {
  const { colors } = useTheme();
  return (
    <PrivacyCard title={COPY.title} description={COPY.description}>
      {POLICIES.map((id) => {
        // This one comparison decides the description, the badge and whether the card can be
        // pressed. If the policy passed in were "local-30-days-v1", its card would be selected but
        // disabled, and the risk note below would be absent.
        const isApproved = id === MANUAL_RETENTION;
        return (
          <ChoiceCard
            key={id}
            title={COPY.names[id]}
            description={isApproved ? COPY.approved : COPY.unavailable}
            selected={policy === id}
            disabled={!isApproved}
            onPress={() => onChoose(id)}
          >
            <View style={styles.badge}>
              <Badge variant={isApproved ? 'warning' : 'secondary'}>{isApproved ? COPY.warning : COPY.disabled}</Badge>
            </View>
          </ChoiceCard>
        );
      })}
      {policy === MANUAL_RETENTION && (
        <View style={styles.risk}>
          <Icon name="warning-outline" size={18} color={colors.warning} />
          <View style={styles.text}>
            <Line text={COPY.risk} />
          </View>
        </View>
      )}
    </PrivacyCard>
  );
}

const styles = StyleSheet.create({
  badge: { flexDirection: 'row' },
  risk: { flexDirection: 'row', gap: spacing.xs },
  text: { flex: 1 },
});
