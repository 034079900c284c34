// What the chat's screen has to do with the rest of the app while it is there.
import { useFocusEffect, useNavigation, useRoute } from '@react-navigation/native';
import { useCallback, useEffect, useEffectEvent, useRef } from 'react';
import { noteFailure } from '~/core/diagnostics/noteFailure';
import type { MainTabParamList } from '~/navigation/routes';
import { appState } from '~/phone/appState';
import { backButton } from '~/phone/backButton';
import { resolveModelChooserRequest } from './setup/assistantSetupState';

/** Other screens ask for the assistant chooser; each wish counts once, also when the app brings the screen back. */
export function useChooserRequests(
  openSheet: () => void,
  openSetup: () => void,
  { loaded, canChat }: { loaded: boolean; canChat: boolean },
) {
  const { params } = useRoute<{ key: string; name: 'Support'; params?: MainTabParamList['Support'] }>();
  const request = params?.openModelChooser;
  const handled = useRef<number | undefined>(undefined);
  const navigation = useNavigation<{ setParams(params: MainTabParamList['Support']): void }>();
  const answer = useEffectEvent((decision: 'sheet' | 'setup') => (decision === 'sheet' ? openSheet() : openSetup()));
  useEffect(() => {
    const decision = resolveModelChooserRequest({ request, handledRequest: handled.current, loaded, canChat });
    if (decision === 'none' || decision === 'wait') return;
    handled.current = request;
    navigation.setParams({ openModelChooser: undefined });
    answer(decision);
  }, [request, loaded, canChat, navigation]);
}

/** A saved model that did not start gets one more chance while the screen is there. */
export function useSecondStart(isNeeded: boolean, start: () => Promise<unknown>) {
  const isDone = useRef(false);
  const startOnce = useEffectEvent(() => {
    if (isDone.current) return;
    isDone.current = true;
    start().catch((error) => noteFailure('local assistant background reload failed', error));
  });
  useEffect(() => {
    if (isNeeded) startOnce();
  }, [isNeeded]);
}

/** For what comes late: whether the person is on another tab or in another app at that moment. */
export function useElsewhere(): () => boolean {
  const navigation = useNavigation();
  return () => !navigation.isFocused() || appState.current() !== 'active';
}

export function useBackPress(onBack: () => boolean) {
  'use no memo';
  const handle = useEffectEvent(onBack);
  useFocusEffect(useCallback(() => backButton.onPress(() => handle()), []));
}
