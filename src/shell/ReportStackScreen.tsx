import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ReportStackParamList } from '../navigation/routes';
import { REPORT_SCREENS, screensOf } from './screens';

const Stack = createNativeStackNavigator<ReportStackParamList>();

export function ReportStackScreen() {
  return (
    <Stack.Navigator initialRouteName="ReportHome" screenOptions={{ headerShown: false }}>
      {screensOf(REPORT_SCREENS).map(({ name, load }) => (
        <Stack.Screen key={name} name={name} getComponent={load} />
      ))}
    </Stack.Navigator>
  );
}
