import { act } from '@testing-library/react-native';
import type { ReportStackParamList } from '~/navigation/routes';
import { ReportStackScreen } from '~/shell/ReportStackScreen';
import { renderScreens } from './renderScreens';

/** The report's own stack, with one of its screens open above the hub. */
export async function renderReport<Name extends keyof ReportStackParamList>(
  screen: Name,
  params?: ReportStackParamList[Name],
) {
  const container = await renderScreens({ MainTabs: ReportStackScreen, Cases: null });
  const open = container.navigate as (name: string, params: object) => void;
  await act(() => open('MainTabs', { screen, params, initial: false }));
  return container;
}
