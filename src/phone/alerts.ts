import { Alert } from 'react-native';
import type { NativeAlerts } from './contracts';

/** The very object that every library in the app shows its dialogs with. */
export const alerts: NativeAlerts = Alert;
