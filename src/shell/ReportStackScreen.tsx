/*
 * Builds the nested stack of report screens from the REPORT_SCREENS table, opening at ReportHome
 * with the stack's own headers off. Each screen is given as a loader and wrapped in the boundary,
 * so a failing one leaves the others usable.
 */
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ReportStackParamList } from '~/navigation/routes';
import { inScreenBoundary } from './ScreenBoundary';
import { REPORT_SCREENS, screensOf } from './screens';

const Stack = createNativeStackNavigator<ReportStackParamList>();

export function ReportStackScreen() {
  return (
    <Stack.Navigator
      initialRouteName="ReportHome"
      screenOptions={{ headerShown: false }}
      screenLayout={inScreenBoundary}
    >
      {screensOf(REPORT_SCREENS).map(({ name, load }) => (
        <Stack.Screen key={name} name={name} getComponent={load} />
      ))}
    </Stack.Navigator>
  );
}
