/*
 * Draws the place page of the step: three ways to give a place, the kind of location, and the
 * fields for a name and an address. It keeps no state of its own; what it shows comes from the
 * step, and presses and typing go back through the step's functions. A position is asked for only
 * by the button inside the third choice, and request then tells how that search stands. A refused
 * permission adds LocationDenied below the choices.
 */
import { StyleSheet, View } from 'react-native';
import { WHERE_WHEN_COPY as COPY, LOCATION_TYPE_COPY } from '~/i18n/reportCopy';
import { links } from '~/phone/links';
import { Button, Card, CardContent, Chip, ChoiceCard, Input, useToast } from '~/ui';
import { BroughtIntoView } from '~/ui/screens/BroughtIntoView';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';
import { AppText } from '~/ui/text/AppText';
import { SteadyText } from '~/ui/text/SteadyText';
import { spacing } from '~/ui/theme/tokens';
import { ReportStepHeader } from './ReportStepHeader';
import type { useWhereWhen } from './useWhereWhen';
import { LOCATION_TYPES } from './whereWhenForm';

type WhereWhenPlaceProps = {
  /**
   * The hook's whole result is passed down, so a change to what useWhereWhen returns reaches this
   * page without a second list of props.
   */
  step: ReturnType<typeof useWhereWhen>;
  /**
   * The parent holds this, because the page unmounts while the time page is open; kept here, a
   * dismissed notice would be back after each visit there.
   */
  isNoticeOpen: boolean;
  onNoticeClose: () => void;
};

export function WhereWhenPlace({ step, isNoticeOpen, onNoticeClose }: WhereWhenPlaceProps) {
  const { place, request } = step;
  // The card for current gets no onPress, unlike the other two: it is chosen through its own
  // button, since that choice needs a position first.
  const { general, manual, current } = COPY.modes;
  const isLocating = request === 'checking';

  // True when the field shows words of one's own that the chosen mode doesn't use. In general
  // mode, 'Outside a shop' with an empty address gives true; an empty customLocation, or one equal
  // to the address, gives false. It swaps the helper text under the address field.
  const isLeftOut = place.locationMode !== 'manual' && !['', place.address].includes(place.customLocation);

  // Coordinates alone aren't enough: in another mode the saved message would speak of a position
  // that isn't the chosen answer.
  const isFound = place.locationMode === 'current' && place.coordinates !== undefined;
  let locateTitle: string = place.coordinates ? COPY.refreshLocation : COPY.locate;
  // Set last, so a search that is running hides both the first title and the one for refreshing.
  if (isLocating) locateTitle = COPY.locating;

  // The order of these two lines matters: a position that is already held in current mode replaces
  // the timeout message, so a failed refresh still shows what is saved.
  let outcome: { title: string; message: string } | null = request === 'timeout' ? COPY.timeout : null;
  // An empty address falls back to the general message, so a position without a street name still
  // has something to say.
  if (isFound) outcome = { title: COPY.locationSavedTitle, message: place.address || COPY.locationSavedMessage };
  // The same words as one string, used only to compare lengths: SteadyText gets the longer of this
  // and the standing note as its longest text.
  const said = outcome ? `${outcome.title} ${outcome.message}` : COPY.addressService;

  return (
    <>
      <ReportStepHeader eyebrow={COPY.eyebrow} title={COPY.whereTitle} helper={COPY.whereHelper} />
      {isNoticeOpen && (
        <Alert variant="info" dismissible onDismiss={onNoticeClose}>
          <AlertTitle>{COPY.precisionTitle}</AlertTitle>
          <AlertDescription>{COPY.precisionMessage}</AlertDescription>
        </Alert>
      )}
      <View style={styles.choices}>
        <ChoiceCard {...general} selected={place.locationMode === 'general'} onPress={step.chooseGeneralArea} />
        <ChoiceCard {...manual} selected={place.locationMode === 'manual'} onPress={step.chooseManualPlace} />
        <ChoiceCard {...current} selected={place.locationMode === 'current'}>
          <View style={styles.locate}>
            {/* How the search ended stands beside the button that was pressed. */}
            <SteadyText
              atEnd
              longest={said.length > COPY.addressService.length ? said : COPY.addressService}
              type="bodySmall"
              tone="textSecondary"
              accessibilityLiveRegion="polite"
            >
              {outcome ? (
                <>
                  <AppText type="labelMedium" tone="foreground">
                    {`${outcome.title}\n`}
                  </AppText>
                  <AppText>{outcome.message}</AppText>
                </>
              ) : (
                COPY.addressService
              )}
            </SteadyText>
            <Button
              title={locateTitle}
              variant="outline"
              loading={isLocating}
              disabled={request === 'denied'}
              onPress={() => void step.getCurrentLocation()}
            />
          </View>
        </ChoiceCard>
      </View>
      {request === 'denied' && <LocationDenied />}
      <Card>
        <CardContent style={styles.fields}>
          <View role="group" accessibilityLabel={COPY.locationType} style={styles.group}>
            <AppText type="label" tone="textSecondary">
              {COPY.locationType}
            </AppText>
            <View style={styles.chips}>
              {LOCATION_TYPES.map((type) => (
                <Chip
                  key={type}
                  label={LOCATION_TYPE_COPY[type]}
                  selected={place.locationContext === type}
                  onPress={() => step.changePlace({ locationContext: type })}
                />
              ))}
            </View>
          </View>
          <BroughtIntoView asked={step.timesRefused}>
            <Input
              label={COPY.name.label}
              placeholder={COPY.name.placeholder}
              helperText={COPY.name.helper}
              value={place.locationName}
              onChangeText={(locationName) => step.changePlace({ locationName })}
            />
          </BroughtIntoView>
          <Input
            label={COPY.address.label}
            placeholder={COPY.address.placeholder}
            helperText={isLeftOut ? COPY.address.leftOut : COPY.address.helper}
            value={place.customLocation || place.address}
            editable={place.locationMode !== 'current'}
            onChangeText={step.typeExactPlace}
          />
        </CardContent>
      </Card>
      <Button
        title={step.hasTime ? COPY.editTime : COPY.addTime}
        variant="outline"
        fullWidth
        disabled={step.isFinishing}
        onPress={step.handleAddTimeDetails}
      />
    </>
  );
}

/**
 * Shown while the request is denied. The locate button is disabled for that time, so the link to
 * the phone's settings is the way offered here to change the answer.
 */
function LocationDenied() {
  const { show } = useToast();

  // Handles its own failure because the button drops the promise with void; a rejection that got
  // past the catch would go unhandled, and the press would seem to do nothing.
  async function openSettings() {
    try {
      await links.openAppSettings();
    } catch {
      show({ title: COPY.denied.settingsFailedTitle, message: COPY.denied.settingsFailedMessage, variant: 'error' });
    }
  }

  return (
    <Alert variant="warning">
      <AlertTitle>{COPY.denied.title}</AlertTitle>
      <AlertDescription>{COPY.denied.message}</AlertDescription>
      <Button
        title={COPY.denied.openSettings}
        accessibilityHint={COPY.denied.openSettingsHint}
        variant="link"
        onPress={() => void openSettings()}
      />
    </Alert>
  );
}

const styles = StyleSheet.create({
  choices: { gap: spacing.xs },
  locate: { alignItems: 'flex-start', gap: spacing.sm },
  fields: { gap: spacing.md },
  group: { gap: spacing.xs },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs },
});
