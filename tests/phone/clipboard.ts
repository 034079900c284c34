import type { Clipboard } from '~/phone/contracts';
import { appState } from './appState';
import { operation } from './controls';
import { pretended } from './pretended';

const state = pretended('clipboard', () => ({ text: '' }));

export const clipboard: Clipboard = {
  /** Android gives nothing to an app that isn't in front. */
  read: () => operation('clipboard.read', [], () => (appState.current() === 'active' ? state.text : '')),
  write: (text) =>
    operation('clipboard.write', [text], () => {
      state.text = text;
    }),
};
