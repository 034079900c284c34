// Whether a sheet or a dialog is open, shared between its trigger and its content.
import { type Context, createContext, type ReactNode, use, useId, useState } from 'react';

export type OpenState = {
  open: boolean;
  setOpen: (open: boolean) => void;
  /** The title's element, which names the panel for a screen reader. */
  titleId: string;
};

export type OpenStateProps = {
  children?: ReactNode;
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
};

/** Takes over `open` whenever it changes; in between the component opens and closes by itself. */
export function OpenStateProvider({
  context: Context,
  open = false,
  onOpenChange,
  children,
}: OpenStateProps & {
  context: Context<OpenState | null>;
}) {
  const [isOpen, setIsOpen] = useState(open);
  const titleId = useId();
  const [given, setGiven] = useState(open);
  if (given !== open) {
    setGiven(open);
    setIsOpen(open);
  }
  const setOpen = (next: boolean) => {
    setIsOpen(next);
    onOpenChange?.(next);
  };
  return <Context value={{ open: isOpen, setOpen, titleId }}>{children}</Context>;
}

export const createOpenContext = () => createContext<OpenState | null>(null);

export function useOpenState(context: Context<OpenState | null>, part: string, root: string): OpenState {
  const state = use(context);
  if (!state) throw new Error(`${part} must be used within a ${root} component`);
  return state;
}
