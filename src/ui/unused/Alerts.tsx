// Nothing in the app uses this at present.
import { Alert, type AlertProps } from '../states/Alert';

/**
 * Presets the variant of an Alert; the props are spread after it, so a variant given by the caller
 * wins.
 */
export const SuccessAlert = (props: AlertProps) => <Alert variant="success" {...props} />;
export const ErrorAlert = (props: AlertProps) => <Alert variant="destructive" {...props} />;
export const WarningAlert = (props: AlertProps) => <Alert variant="warning" {...props} />;
export const InfoAlert = (props: AlertProps) => <Alert variant="info" {...props} />;
