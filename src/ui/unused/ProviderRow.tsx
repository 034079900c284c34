// Nothing in the app uses this at present.
import type { StyleProp, ViewStyle } from 'react-native';
import { KIT_COPY } from '~/i18n/kitCopy';
import { Badge, StatePill } from '../text/Badge';
import { RecordRow } from './RecordRow';

export type ProviderRowProps = {
  name: string;
  /**
   * Fills the pill while `verified` is false, and is part of the spoken label in either case.
   */
  serviceType: string;
  description?: string;
  distanceLabel?: string;
  availabilityLabel?: string;
  /**
   * Takes the pill over from the service type and turns its tone from support to success.
   */
  verified?: boolean;
  /** The data was saved earlier and may be outdated. */
  cached?: boolean;
  selected?: boolean;
  accessibilityHint?: string;
  onPress?: () => void;
  style?: StyleProp<ViewStyle>;
};

/**
 * One pill serves two facts: a verified row named "North" of type "Clinic" shows the verified text
 * in the pill, yet is still announced as "North, Clinic". Distance, availability and the cached
 * mark are not part of that label, so a new mark that must be heard has to be added to it.
 */
export function ProviderRow({
  name,
  serviceType,
  description,
  distanceLabel,
  availabilityLabel,
  verified = false,
  cached = false,
  selected = false,
  accessibilityHint,
  onPress,
  style,
}: ProviderRowProps) {
  return (
    <RecordRow
      title={name}
      description={description}
      meta={distanceLabel}
      leadingIcon="business-outline"
      tone="support"
      selected={selected}
      onPress={onPress}
      accessibilityLabel={`${name}, ${serviceType}`}
      accessibilityHint={accessibilityHint}
      style={style}
      marks={
        <>
          <StatePill
            label={verified ? KIT_COPY.provider.verified : serviceType}
            tone={verified ? 'success' : 'support'}
            size="sm"
          />
          {availabilityLabel && <Badge variant="outline">{availabilityLabel}</Badge>}
          {cached && <Badge variant="warning">{KIT_COPY.provider.cached}</Badge>}
        </>
      }
    />
  );
}
