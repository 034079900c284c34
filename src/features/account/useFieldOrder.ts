import { type ComponentRef, useRef } from 'react';
import type { TextInput } from 'react-native';
import type { InputProps } from '~/ui/fields/Input';

/** The keyboard's "next" button moves from field to field, and submits after the last. */
export function useFieldOrder<Field extends string>(order: readonly Field[]) {
  const inputs = useRef<Partial<Record<Field, ComponentRef<typeof TextInput> | null>>>({});
  const focus = (field: Field) => inputs.current[field]?.focus();

  /** Returns the properties for each field; `onEnd` runs after the last one. */
  const endingWith = (onEnd: () => void) => (name: Field) => {
    const next = order[order.indexOf(name) + 1];
    return {
      ref: (input) => {
        inputs.current[name] = input;
      },
      returnKeyType: next ? 'next' : 'done',
      submitBehavior: next ? 'submit' : 'blurAndSubmit',
      onSubmitEditing: () => (next ? focus(next) : onEnd()),
    } satisfies InputProps;
  };
  return { endingWith, focus };
}
