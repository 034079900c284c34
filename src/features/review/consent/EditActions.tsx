/*
 * Offers small buttons that lead back to steps of the report, and holds the standard set of them.
 * A tap passes the action's route to onEdit, so the caller decides how to navigate.
 */
import { StyleSheet } from 'react-native';
import type { IncidentStep } from '~/features/drafts/record/draftRecord';
import { CONSENT_GATE_COPY as COPY } from '~/i18n/consentCopy';
import { Button, TitledCard } from '~/ui';
import { spacing } from '~/ui/theme/tokens';
import type { ConsentEditAction } from './consentSummary';

/**
 * ConsentReview puts these before the actions of its summary and keeps the first per route, so
 * these labels win for their three routes. The order here is also the order of the buttons.
 */
export const REPORT_EDIT_ACTIONS: readonly ConsentEditAction[] = [
  { id: 'incident', label: COPY.editActions.incident, route: 'WhatHappened' },
  { id: 'location-time', label: COPY.editActions['location-time'], route: 'WhereWhen' },
  { id: 'evidence', label: COPY.editActions.evidence, route: 'EvidenceDetail' },
];

/**
 * The id is the key of a button, so ids must be unique in the list. Removing duplicate routes is
 * left to the caller and doesn't compare ids.
 */
export function EditActions({
  title = COPY.editBefore,
  actions,
  onEdit,
}: {
  title?: string;
  actions: readonly ConsentEditAction[];
  onEdit: (route: IncidentStep) => void;
}) {
  return (
    <TitledCard variant="outlined" title={title} contentStyle={styles.actions}>
      {actions.map(({ id, label, route }) => (
        <Button key={id} title={label} variant="outline" size="sm" onPress={() => onEdit(route)} />
      ))}
    </TitledCard>
  );
}

const styles = StyleSheet.create({ actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs } });
