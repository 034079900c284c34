import { StackActions } from '@react-navigation/native';
import { useEffect, useEffectEvent } from 'react';
import type { ReportRouteTarget } from '~/features/drafts/record/wizardSteps';
import type { GuardedNavigation, RemoveEvent } from '~/navigation/leaveGuard';

type WizardNavigation = GuardedNavigation & {
  getState(): { index?: number; routes: readonly { name: string }[] } | undefined;
  goBack(): void;
};

/**
 * Back leads to the step before, however the screen was reached, and so does the phone's own back. Without a step
 * before, because the draft is not known yet, it is a plain back.
 */
export function useReportWizardBack(navigation: WizardNavigation, target?: ReportRouteTarget): () => void {
  const isBelow = () => !target || routeBelow(navigation) === target.route;

  function back() {
    if (!target || isBelow()) navigation.goBack();
    else navigation.dispatch(StackActions.replace(target.route, target.params));
  }

  const onRemove = useEffectEvent((event: RemoveEvent) => {
    if (!['GO_BACK', 'POP'].includes(event.data.action.type) || isBelow()) return;
    event.preventDefault();
    back();
  });
  useEffect(() => navigation.addListener('beforeRemove', onRemove), [navigation]);

  return back;
}

function routeBelow(navigation: WizardNavigation): string | undefined {
  const state = navigation.getState();
  const index = state?.index ?? (state?.routes.length ?? 0) - 1;
  return state?.routes[index - 1]?.name;
}
