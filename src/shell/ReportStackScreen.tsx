import { createNativeStackNavigator } from '@react-navigation/native-stack';
import type { ReportStackParamList } from '../navigation/routes';

const Stack = createNativeStackNavigator<ReportStackParamList>();

export function ReportStackScreen() {
  return (
    <Stack.Navigator initialRouteName="ReportHome" screenOptions={{ headerShown: false }}>
      <Stack.Screen
        name="ReportHome"
        getComponent={() => require('../features/report/ReportHubScreen').ReportHubScreen}
      />
      <Stack.Screen
        name="DraftOverview"
        getComponent={() => require('../features/report/DraftOverviewScreen').DraftOverviewScreen}
      />
      <Stack.Screen
        name="WhatHappened"
        getComponent={() => require('../features/report/WhatHappenedScreen').WhatHappenedScreen}
      />
      <Stack.Screen
        name="WhereWhen"
        getComponent={() => require('../features/report/WhereWhenScreen').WhereWhenScreen}
      />
      <Stack.Screen
        name="EvidenceDetail"
        getComponent={() => require('../features/report/evidence/EvidenceDetailScreen').EvidenceDetailScreen}
      />
      <Stack.Screen
        name="ConsentGate"
        getComponent={() => require('../features/review/consent/ConsentGateScreen').ConsentGateScreen}
      />
      <Stack.Screen
        name="ReferralPicker"
        getComponent={() => require('../features/review/referral/ReferralPickerScreen').ReferralPickerScreen}
      />
      <Stack.Screen
        name="EscalationForm"
        getComponent={() => require('../features/review/escalation/EscalationFormScreen').EscalationFormScreen}
      />
      <Stack.Screen
        name="StatementReview"
        getComponent={() => require('../features/review/statement/StatementReviewScreen').StatementReviewScreen}
      />
    </Stack.Navigator>
  );
}
