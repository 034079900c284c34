// The one place where questions appear: over everything else, in every stage of the app.
import { useEffect, useRef, useState } from 'react';
import { Keyboard } from 'react-native';
import { type ActiveDialog, confirmCenter } from '~/core/dialogs/confirmCenter';
import { confirm, notify, showAlert, showDialog } from '~/core/dialogs/dialogs';
import { accessibility } from '~/phone/accessibility';
import { createAfterCloseSteps } from './afterCloseSteps';
import { DialogWindow } from './DialogWindow';

/** Read once for the whole app. Until the phone has answered, nothing is animated. */
let isMotionReduced = true;
accessibility.reduceMotion().then(
  (on) => {
    isMotionReduced = on;
  },
  () => {},
);
accessibility.onReduceMotionChange((on) => {
  isMotionReduced = on;
});

export function GlobalConfirm() {
  const [dialog, setDialog] = useState<ActiveDialog | null>(null);
  const [isPresented, setIsPresented] = useState(false);
  const [steps] = useState(createAfterCloseSteps);
  const isVisible = dialog?.presentation === 'modal';
  const key = dialog?.key;

  useEffect(() => {
    const detach = confirmCenter.attachHost((active) => setDialog(active ?? null));
    const undo = confirmCenter.configureHost({
      showTimeoutMs: 0,
      onNotShown: () => 'retry',
      scheduleAfterClose: steps.schedule,
    });
    return () => {
      undo();
      detach();
    };
  }, [steps]);

  // An open window sends no event when the next dialog appears in it.
  const wasPresented = useRef(false);
  useEffect(() => {
    wasPresented.current = isPresented;
  }, [isPresented]);
  useEffect(() => {
    if (key === undefined) return;
    Keyboard.dismiss();
    if (wasPresented.current) confirmCenter.markShown(key);
  }, [key]);
  useEffect(() => {
    if (!isVisible) setIsPresented(false);
  }, [isVisible]);

  if (!dialog || !isVisible) return null;
  return (
    <DialogWindow
      dialog={dialog}
      isPresented={isPresented}
      isMotionReduced={isMotionReduced}
      onShow={() => {
        setIsPresented(true);
        confirmCenter.markShown(dialog.key);
      }}
      onDismiss={() => {
        setIsPresented(false);
        steps.run();
      }}
    />
  );
}

const DIALOG_CALLS = { showDialog, confirm, notify, showAlert };

/** The alert-style questions, for screens that take them from a hook. */
export const useDialog = () => DIALOG_CALLS;
