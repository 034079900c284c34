import type { ChatLegalAidCopy } from '../../../i18n/chatCopyEn';
import type { ToastRequest } from '../../../ui/states/toastStack';

/** What the desk asks of the screen at the moment it needs it. */
export type ChatContext = {
  languageCode: string;
  isOnline: boolean;
  /** The assistant is set up in some way. */
  canChat: boolean;
  /** The model on the phone may answer, if need be after it was loaded. */
  preferLocal: boolean;
  isReadyNow: boolean;
  isDownloading: boolean;
  /** As it holds for the open conversation. */
  copy: ChatLegalAidCopy;
  onPreparationProgress: (percent: number) => void;
  show: (toast: ToastRequest) => void;
};
