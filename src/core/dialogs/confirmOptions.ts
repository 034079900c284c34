// The options of a dialog, and what happens when it is closed without a choice.

export type ConfirmAction = {
  /** Unique within the dialog. */
  id: string;
  label: string;
  role: 'primary' | 'secondary' | 'destructive' | 'cancel';
  onPress?: () => unknown;
};

export type ConfirmOptions = {
  title: string;
  message?: string;
  /** In the order shown. */
  actions: ConfirmAction[];
  /** The action that stands for "cancel". */
  cancelActionId?: string;
  /** Unless this is `false`, the back button and a tap beside the dialog close it. */
  dismissible?: boolean;
  /** Called only when the person dismisses the dialog, not when they choose an action or when the app closes it. */
  onDismiss?: () => unknown;
  critical?: boolean;
};

export type ConfirmBackDecision = { kind: 'ignore' } | { kind: 'dismiss' } | { kind: 'choose'; actionId: string };

const NO_ACTION_ID = 'ok';

export function getCancelActionId(options: ConfirmOptions): string {
  return getCancelAction(options)?.id ?? NO_ACTION_ID;
}

/** The answer when the dialog could not be shown. */
export function getUnaskedActionId(options: ConfirmOptions): string {
  if (options.cancelActionId !== undefined) return getCancelActionId(options);
  const primary = options.actions.find((action) => action.role === 'primary');
  return primary?.id ?? getCancelActionId(options);
}

/** False when closing the dialog would mean a destructive action. */
export function canDismiss(options: ConfirmOptions): boolean {
  return options.dismissible !== false && getCancelAction(options)?.role !== 'destructive';
}

/** What the back button does to a dialog. */
export function decideConfirmBack(options: ConfirmOptions): ConfirmBackDecision {
  if (canDismiss(options)) return { kind: 'dismiss' };
  if (options.dismissible !== false) return { kind: 'ignore' };
  const { actions } = options;
  const harmless =
    actions.find((action) => action.role === 'cancel') ??
    (actions.length === 1 ? actions.find((action) => action.role !== 'destructive') : undefined);
  return harmless ? { kind: 'choose', actionId: harmless.id } : { kind: 'ignore' };
}

function getCancelAction({ actions, cancelActionId }: ConfirmOptions): ConfirmAction | undefined {
  return (
    actions.find((action) => action.id === cancelActionId) ??
    actions.find((action) => action.role === 'cancel') ??
    actions[0]
  );
}
