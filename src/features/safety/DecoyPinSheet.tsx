// Sets, changes or checks the decoy PIN: the current one first where there is one, then the new one, twice.
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { DECOY_PIN_SHEET_COPY as COPY, FORGOT_PIN_NOTE } from '../../i18n/safetyCopy';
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
} from '../../ui';
import { AppText } from '../../ui/text/AppText';
import { useTheme } from '../../ui/theme/ThemeProvider';
import { spacing, typography } from '../../ui/theme/tokens';
import type { ExitAuthStatus } from './DecoyPinManager';
import { decoyPinUtils } from './decoyPinVerifier';
import { describeCurrentPinCheck, type SettingsPinOutcome } from './settingsPin';

type PinFlow = {
  title: string;
  /** Missing while the phone is still asked. */
  exitAuthStatus?: ExitAuthStatus | null;
  /** Given where a PIN exists: nobody goes on without it. */
  verifyCurrentPin?: (pin: string) => Promise<SettingsPinOutcome>;
  /** Runs once the current PIN is right, in place of asking for a new one. */
  onVerified?: () => Promise<void>;
  /** A failure's message is shown. */
  onSave: (pin: string, requireToExit: boolean) => Promise<void>;
};

/** As high as what it asks, and never half-way down. */
const WHOLE: number[] = [];

export type DecoyPinSheetProps = PinFlow & { isOpen: boolean; onOpenChange: (open: boolean) => void };

export function DecoyPinSheet({ isOpen, onOpenChange, ...flow }: DecoyPinSheetProps) {
  return (
    <Sheet open={isOpen} onOpenChange={onOpenChange}>
      <SheetContent snapPoints={WHOLE}>
        <PinSteps {...flow} onClose={() => onOpenChange(false)} />
      </SheetContent>
    </Sheet>
  );
}

/** Mounted with the sheet, so that each opening starts anew and nothing typed outlives it. */
function PinSteps({
  title,
  exitAuthStatus,
  verifyCurrentPin,
  onVerified,
  onSave,
  onClose,
}: PinFlow & { onClose: () => void }) {
  const { colors } = useTheme();
  const [step, setStep] = useState<'current' | 'new' | 'confirm'>(verifyCurrentPin ? 'current' : 'new');
  const [currentPin, setCurrentPin] = useState('');
  const [pin, setPin] = useState('');
  const [repeated, setRepeated] = useState('');
  const [wantsAuth, setWantsAuth] = useState(false);
  const [error, setError] = useState('');
  const [isBusy, setBusy] = useState(false);
  const isOpen = useRef(true);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const canAuthenticate = exitAuthStatus?.available === true;
  const requiresAuth = wantsAuth && canAuthenticate;
  const isValid = decoyPinUtils.isValidPin(pin);
  const canSave = isValid && repeated === pin;

  async function checkCurrent() {
    if (!verifyCurrentPin || currentPin.length < 4 || isBusy) return;
    setBusy(true);
    const check = describeCurrentPinCheck(await verifyCurrentPin(currentPin).catch(() => 'wrong'));
    // Whoever closed the sheet meanwhile has changed their mind.
    if (!isOpen.current) return;
    setCurrentPin('');
    setError(check.proceed ? '' : check.error);
    if (check.proceed && onVerified) return finish(onVerified, COPY.failed);
    if (check.proceed) setStep('new');
    setBusy(false);
  }

  async function finish(work: () => Promise<void>, failedText: string) {
    setBusy(true);
    try {
      await work();
      onClose();
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || failedText);
      setBusy(false);
    }
  }

  function changeNew(next: string) {
    setPin(next);
    setError(next.length >= 4 && !decoyPinUtils.isValidPin(next) ? COPY.new.tooObvious : '');
  }

  function changeRepeated(next: string) {
    setRepeated(next);
    setError(next.length === pin.length && next !== pin ? COPY.confirm.different : '');
  }

  function goToConfirm() {
    if (isValid) setStep('confirm');
  }

  function save() {
    if (canSave && !isBusy) void finish(() => onSave(pin, requiresAuth), COPY.confirm.saveFailed);
  }

  const muted = [typography.bodyS, { color: colors.mutedForeground }];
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
        <AppText style={muted}>{FORGOT_PIN_NOTE}</AppText>
        <SheetFooter>
          <Button title={COPY.cancel} variant="outline" disabled={isBusy} onPress={onClose} />
          <Button
            title={COPY.next}
            loading={isBusy}
            disabled={currentPin.length < 4}
            onPress={() => void checkCurrent()}
          />
        </SheetFooter>
      </>
    ),
    new: (
      <>
        <PinField label={COPY.new.label} value={pin} error={error} onChange={changeNew} onSubmit={goToConfirm} />
        <AppText style={muted}>{COPY.new.digits(pin.length)}</AppText>
        <SheetFooter>
          <Button title={COPY.cancel} variant="outline" onPress={onClose} />
          <Button title={COPY.next} disabled={!isValid} onPress={goToConfirm} />
        </SheetFooter>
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
        <SheetFooter>
          <Button title={COPY.back} variant="outline" disabled={isBusy} onPress={() => setStep('new')} />
          <Button title={COPY.save} loading={isBusy} disabled={!canSave} onPress={save} />
        </SheetFooter>
      </>
    ),
  };

  return (
    <>
      <SheetHeader>
        <SheetTitle>{title}</SheetTitle>
        <SheetDescription>{COPY[step].description}</SheetDescription>
      </SheetHeader>
      <View key={step} style={styles.step}>
        {steps[step]}
      </View>
    </>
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
        if (/^[0-9]{0,8}$/.test(text)) onChange(text);
      }}
      onSubmitEditing={onSubmit}
      secureTextEntry
      keyboardType="number-pad"
      autoComplete="off"
      importantForAutofill="no"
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
