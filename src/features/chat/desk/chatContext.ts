import type { ChatLegalAidCopy } from '~/i18n/chatCopyEn';
import type { ToastRequest } from '~/ui/states/toastStack';

/** Values that the desk reads from the screen at the moment it needs them. */
export type ChatContext = {
  languageCode: string;
  isOnline: boolean;
  /** True if an assistant was set up, of any kind. */
  canChat: boolean;
  /** The model on the phone can answer, perhaps after it was loaded. */
  preferLocal: boolean;
  isReadyNow: boolean;
  isDownloading: boolean;
  /** As it holds for the open conversation. */
  copy: ChatLegalAidCopy;
  onPreparationProgress: (percent: number) => void;
  /** False in very large type, where a notice covers the whole conversation. */
  hasNoticeRoom: boolean;
  /** Whether the person is on another tab or in another app. Without it they never are. */
  isElsewhere?: () => boolean;
  /** Gives what `dismiss` takes. */
  show: (toast: ToastRequest) => string;
  dismiss: (toastId: string) => void;
};
