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
  const replaceWith = ({ route, params }: ReportRouteTarget) =>
    navigation.dispatch(StackActions.replace(route, params));

  function back() {
    if (target && !routeBelow(navigation)) replaceWith(target);
    else navigation.goBack();
  }

  const onRemove = useEffectEvent((event: RemoveEvent) => {
    // Somebody else may be asking first whether the person wants to leave.
    if (event.defaultPrevented || !['GO_BACK', 'POP'].includes(event.data.action.type)) return;
    if (!target || routeBelow(navigation) === target.route) return;
    event.preventDefault();
    replaceWith(target);
  });
  useEffect(() => navigation.addListener('beforeRemove', onRemove), [navigation]);

  return back;
}

export function routeBelow(navigation: WizardNavigation): string | undefined {
  const state = navigation.getState();
  const index = state?.index ?? (state?.routes.length ?? 0) - 1;
  return state?.routes[index - 1]?.name;
}
