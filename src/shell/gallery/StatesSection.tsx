/*
 * Shows how the kit tells people about a state: empty, failed, loading, unavailable, offline, or
 * in need of help. Everything is fixed sample content, and the handlers do nothing, so a dismissed
 * banner or alert is not removed by this section. The alerts come last, first one for each variant
 * and then two that differ in size.
 */
import { StyleSheet } from 'react-native';
import {
  Button,
  EmptyState,
  ErrorState,
  LoadingState,
  OfflineBanner,
  SafetyAction,
  Section,
  StatusBanner,
  UnavailableState,
} from '~/ui';
import { Alert, AlertDescription, AlertTitle } from '~/ui/states/Alert';

/**
 * Shared by all actions on the page; a component that gets no handler here is shown that way on
 * purpose, such as the second SafetyAction.
 */
const press = () => {};

export function StatesSection() {
  // In the list of alerts, `as const` keeps the five words as literal types; as plain strings they
  // would not fit a variant that accepts only certain words. Each word serves as key, variant and
  // title at once, so it has to be unique. The first OfflineBanner gets a count of 0, the edge
  // case of an empty queue, and the second gets no count.
  return (
    <Section title="States" contentStyle={styles.column}>
      <EmptyState
        title="No evidence yet"
        message="Photos, recordings and notes that you add stay on this phone."
        actionLabel="Add evidence"
        onAction={press}
        secondaryAction={<Button title="Not now" variant="ghost" size="sm" onPress={press} />}
      />
      <ErrorState message="The list could not be loaded." details="It is still on this phone." onRetry={press} />
      <LoadingState message="This takes a moment." />
      <UnavailableState message="This phone can't keep protected files." />
      <StatusBanner title="Saved on this phone" message="Nobody else can see it." tone="privacy" onPress={press} />
      <StatusBanner
        title="Two files wait for a connection"
        message="They are sent when you are online."
        tone="queued"
        actionLabel="Send now"
        onAction={press}
      />
      <StatusBanner compact title="Compact" message="Only read out" tone="warning" />
      <OfflineBanner queuedCount={0} onPress={press} onDismiss={press} />
      <OfflineBanner compact onDismiss={press} />
      <SafetyAction
        title="Call for help"
        description="Opens the list of help lines."
        statusLabel="Free and open day and night"
        icon="call-outline"
        tone="critical"
        onPress={press}
      />
      <SafetyAction title="Share location" description="Needs a connection." icon="location-outline" />
      {(['default', 'destructive', 'success', 'warning', 'info'] as const).map((variant) => (
        <Alert key={variant} variant={variant} dismissible onDismiss={press}>
          <AlertTitle>{variant}</AlertTitle>
          <AlertDescription>Check the date before you go on.</AlertDescription>
        </Alert>
      ))}
      <Alert size="sm" variant="info">
        <AlertDescription>One small line</AlertDescription>
      </Alert>
      <Alert size="lg" variant="warning">
        <AlertTitle>Large</AlertTitle>
        <AlertDescription>With more room around it.</AlertDescription>
      </Alert>
    </Section>
  );
}

const styles = StyleSheet.create({ column: { gap: 12 } });
