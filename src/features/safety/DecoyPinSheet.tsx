// Sets, changes or checks the PIN: asks for the current one if there is one, then twice for the new one.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ExitAuthStatus } from '~/core/decoyPin/DecoyPinManager';
import { decoyPinUtils } from '~/core/decoyPin/decoyPinVerifier';
import { describeCurrentPinCheck, type SettingsPinOutcome } from '~/core/decoyPin/settingsPin';
import { failureMessage } from '~/core/storage/failureMessage';
import { DECOY_PIN_SHEET_COPY as COPY, FORGOT_PIN_NOTE } from '~/i18n/safetyCopy';
import {
  Button,
  Checkbox,
  Input,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetFooter,
  SheetHeader,
  SheetTitle,
} from '~/ui';
import { AppText } from '~/ui/text/AppText';
import { spacing, typography } from '~/ui/theme/tokens';

/**
 * What the owner of the sheet decides. With `verifyCurrentPin` the steps are current, new,
 * confirm; without it they begin at new. With `onVerified` as well, the current PIN is the only
 * step.
 */
type PinFlow = {
  title: string;
  /** `undefined` until the phone has answered. */
  exitAuthStatus?: ExitAuthStatus | null;
  /** Set if a PIN exists, which then has to be entered first. */
  verifyCurrentPin?: (pin: string) => Promise<SettingsPinOutcome>;
  /** Runs after the current PIN was entered, instead of asking for a new one. */
  onVerified?: () => Promise<void>;
  /** The message of an error is shown. */
  onSave: (pin: string, requireToExit: boolean) => Promise<void>;
};

/** The sheet is as high as its content and has no half-open position. */
const WHOLE: number[] = [];

export type DecoyPinSheetProps = PinFlow & { isOpen: boolean; onOpenChange: (open: boolean) => void };

/**
 * The steps are mounted only while the sheet is open, so closing it discards every typed digit
 * along with the state.
 */
export function DecoyPinSheet({ isOpen, onOpenChange, ...flow }: DecoyPinSheetProps) {
  return (
    <Sheet open={isOpen} onOpenChange={onOpenChange}>
      {isOpen && <PinSteps {...flow} onClose={() => onOpenChange(false)} />}
    </Sheet>
  );
}

/** Created with the sheet, so that it always starts empty and forgets what was typed. */
function PinSteps({
  title,
  exitAuthStatus,
  verifyCurrentPin,
  onVerified,
  onSave,
  onClose,
}: PinFlow & { onClose: () => void }) {
  // Read once, on mount. If saving makes a PIN exist while the sheet is still open,
  // `verifyCurrentPin` appears, but the person is not sent back to the first step.
  const [step, setStep] = useState<'current' | 'new' | 'confirm'>(verifyCurrentPin ? 'current' : 'new');
  const [currentPin, setCurrentPin] = useState('');
  const [pin, setPin] = useState('');
  const [repeated, setRepeated] = useState('');
  const [wantsAuth, setWantsAuth] = useState(false);
  const [error, setError] = useState('');
  const [isBusy, setBusy] = useState(false);
  // A ref and not state, because `checkCurrent` has to see the present value after its await, not
  // the one from the render it started in.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again here because React's strict mode runs effect, cleanup and effect on one mount in
    // development. The ref would otherwise stay false and every check would be dropped.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const canAuthenticate = exitAuthStatus?.available === true;
  // A tick counts only while the phone can authenticate. The checkbox shows this value and `save`
  // passes it on, so both agree.
  const requiresAuth = wantsAuth && canAuthenticate;
  const isValid = decoyPinUtils.isValidPin(pin);
  // Worked out anew on each render, so after going back and changing the PIN an earlier repetition
  // counts only if it still matches.
  const canSave = isValid && repeated === pin;

  async function checkCurrent() {
    // The keyboard's submit key gets here even when the button is disabled, so the length is
    // tested again, and `isBusy` keeps a second attempt from starting during the first.
    if (!verifyCurrentPin || currentPin.length < 4 || isBusy) return;
    setBusy(true);
    // A check that throws is handled like the outcome `wrong`.
    const check = describeCurrentPinCheck(await verifyCurrentPin(currentPin).catch(() => 'wrong'));
    // If the sheet was closed meanwhile, the person has changed their mind.
    if (!isOpen.current) return;
    // Emptied after a right and a wrong PIN alike, so another try starts from nothing.
    setCurrentPin('');
    setError(check.proceed ? '' : check.error);
    // Returns before `setBusy(false)`, because `finish` looks after the busy state itself.
    if (check.proceed && onVerified) return finish(onVerified, COPY.failed);
    if (check.proceed) setStep('new');
    setBusy(false);
  }

  // Closes the sheet only once the work has succeeded. Busy is not reset then, since closing
  // removes this component; after a failure it is, and the digits stay for another try.
  async function finish(work: () => Promise<void>, failedText: string) {
    setBusy(true);
    try {
      await work();
      onClose();
    } catch (failure) {
      setError(failureMessage(failure, failedText));
      setBusy(false);
    }
  }

  function changeNew(next: string) {
    setPin(next);
    // Nothing is said before the fourth digit: 048 shows no error, while four or more digits that
    // `isValidPin` rejects do.
    setError(next.length >= 4 && !decoyPinUtils.isValidPin(next) ? COPY.new.tooObvious : '');
  }

  function changeRepeated(next: string) {
    setRepeated(next);
    // Compared only at equal length. With 0482 chosen, 048 stays silent and 0483 shows the error;
    // `canSave` holds back everything that is not identical.
    setError(next.length === pin.length && next !== pin ? COPY.confirm.different : '');
  }

  function goToConfirm() {
    if (!isValid) return;
    setError('');
    setStep('confirm');
  }

  function save() {
    // Serves both the button and the keyboard's submit key, so it needs its own guard.
    if (canSave && !isBusy) void finish(() => onSave(pin, requiresAuth), COPY.confirm.saveFailed);
  }

  const steps: Record<typeof step, ReactNode> = {
    current: (
      <>
        <PinField
          label={COPY.current.label}
          value={currentPin}
          error={error}
          onSubmit={() => void checkCurrent()}
          onChange={(next) => {
            setCurrentPin(next);
            setError('');
          }}
        />
        <AppText type="bodyS" tone="mutedForeground">
          {FORGOT_PIN_NOTE}
        </AppText>
      </>
    ),
    new: (
      <>
        <PinField label={COPY.new.label} value={pin} error={error} onChange={changeNew} onSubmit={goToConfirm} />
        <AppText type="bodyS" tone="mutedForeground">
          {COPY.new.ifForgotten}
        </AppText>
        <AppText type="bodyS" tone="mutedForeground">
          {COPY.new.digits(pin.length)}
        </AppText>
      </>
    ),
    confirm: (
      <>
        <PinField label={COPY.confirm.label} value={repeated} error={error} onChange={changeRepeated} onSubmit={save} />
        <Checkbox
          label={COPY.confirm.requireAuth}
          description={exitAuthStatus?.message ?? COPY.confirm.checkingAuth}
          checked={requiresAuth}
          disabled={!canAuthenticate}
          onCheckedChange={setWantsAuth}
        />
      </>
    ),
  };

  const buttons: Record<typeof step, ReactNode> = {
    current: (
      <>
        <Button title={COPY.cancel} variant="outline" disabled={isBusy} onPress={onClose} />
        <Button
          title={COPY.next}
          loading={isBusy}
          disabled={currentPin.length < 4}
          onPress={() => void checkCurrent()}
        />
      </>
    ),
    new: (
      <>
        <Button title={COPY.cancel} variant="outline" onPress={onClose} />
        <Button title={COPY.next} disabled={!isValid} onPress={goToConfirm} />
      </>
    ),
    confirm: (
      <>
        <Button title={COPY.back} variant="outline" disabled={isBusy} onPress={() => setStep('new')} />
        <Button title={COPY.save} loading={isBusy} disabled={!canSave} onPress={save} />
      </>
    ),
  };

  // The `key` on the step and on the footer makes React mount them anew at each step. Without it
  // the field could be reused, and `autoFocus` works only on mount.
  return (
    <SheetContent snapPoints={WHOLE} footer={<SheetFooter key={step}>{buttons[step]}</SheetFooter>}>
      <SheetHeader>
        <SheetTitle>{title}</SheetTitle>
        <SheetDescription>{COPY[step].description}</SheetDescription>
      </SheetHeader>
      <View key={step} style={styles.step}>
        {steps[step]}
      </View>
    </SheetContent>
  );
}

type PinFieldProps = {
  label: string;
  value: string;
  error: string;
  onChange: (pin: string) => void;
  onSubmit: () => void;
};

function PinField({ label, value, error, onChange, onSubmit }: PinFieldProps) {
  return (
    <Input
      accessibilityLabel={label}
      value={value}
      error={error}
      onChangeText={(text) => {
        // A change that is not made of 0 to 8 digits is dropped whole: pasting 12-34 leaves the
        // field as it was. Empty text passes, so the field can be cleared.
        if (/^[0-9]{0,8}$/.test(text)) onChange(text);
      }}
      onSubmitEditing={onSubmit}
      secureTextEntry
      keyboardType="number-pad"
      maxLength={8}
      autoFocus
      inputStyle={styles.digits}
    />
  );
}

const styles = StyleSheet.create({
  step: { gap: spacing.md },
  digits: { ...typography.headlineMedium, letterSpacing: 8, textAlign: 'center' },
});
