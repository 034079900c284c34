import { Alert } from 'react-native';
import { appState } from './appState';
import { createAlerts } from './shared/createAlerts';

export const alerts = createAlerts((...dialog) => Alert.alert(...dialog), appState);
