/*
 * Hands text and files to the phone's share sheet and prints HTML to a PDF file, whose address it
 * returns.
 */
import { printToFileAsync } from 'expo-print';
import { shareAsync } from 'expo-sharing';
import { Share } from 'react-native';
import type { Sharing } from './contracts';

export const sharing: Sharing = {
  async text(message, title) {
    const { action } = await Share.share({ message, title }, { dialogTitle: title });
    // Android reports a share even when its sheet was closed.
    return action === Share.dismissedAction ? 'dismissed' : 'shared';
  },
  file: (uri, mimeType, title) => shareAsync(uri, { mimeType, dialogTitle: title }),
  async toPdf(html) {
    const { uri } = await printToFileAsync({ html });
    return uri;
  },
};
