// The dialogs that Android itself would draw, in plain HTML: the app's own components lie above the phone.
import { fontScale } from './fontScale';

type Content = {
  title: string;
  message?: string;
  /** Stands between the message and the buttons. */
  body?: HTMLElement;
  /**
   * Drawn in this order; a button's place, counted from 0, is the answer it gives.
   */
  buttons: string[];
  /**
   * Concerns Escape and a tap beside the dialog; the buttons and `close()` work either way.
   */
  dismissible?: boolean;
};

/**
 * Goes into each dialog as an element of its own and leaves the page with it. Sizes in `em` follow
 * the base font: a scale of 1.5 makes that 21px, and the title 1.45 times as much.
 */
const STYLE = `
.preview-dialog {
  box-sizing: border-box; width: min(320px, calc(100vw - 48px)); max-height: calc(100dvh - 48px); margin: auto; padding: 24px;
  border: 0; border-radius: 28px; overflow: auto; overscroll-behavior: contain;
  background: light-dark(#f3f1f6, #2b2a30); color: light-dark(#1c1b1f, #e6e1e9);
  box-shadow: 0 8px 28px rgb(0 0 0 / 30%);
  font: ${fontScale * 14}px/1.45 Roboto, system-ui, sans-serif; overflow-wrap: anywhere;
}
.preview-dialog::backdrop { background: rgb(0 0 0 / 50%); }
.preview-dialog h2 { margin: 0 0 12px; font-size: 1.45em; font-weight: 500; line-height: 1.25; }
.preview-dialog p { margin: 0; white-space: pre-line; color: light-dark(#49454f, #cac4d0); }
.preview-dialog input {
  box-sizing: border-box; width: 100%; min-height: 48px; margin-top: 16px; padding: 8px 12px; font: inherit; font-size: 1.15em;
  border: 1px solid light-dark(#79747e, #938f99); border-radius: 8px; background: transparent; color: inherit;
}
.preview-dialog footer { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 4px; margin: 16px -12px -12px 0; }
.preview-dialog button {
  min-width: 48px; min-height: 48px; padding: 8px 12px; border: 0; border-radius: 24px; background: transparent;
  color: light-dark(#5b3fa0, #cfbcff); font: inherit; font-weight: 500; cursor: pointer;
}
.preview-dialog button:hover { background: light-dark(#5b3fa014, #cfbcff1f); }
.preview-dialog :is(button, input):focus-visible { outline: 2px solid currentcolor; outline-offset: -2px; }
`;

/**
 * Text is set as `textContent`, so markup in a title or message shows as plain characters. An
 * empty `id` sets none.
 */
function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, text = '', id = ''): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  made.textContent = text;
  if (id) made.id = id;
  return made;
}

/**
 * Counts the dialogs of this page, so that the ids by which a dialog names its title and message
 * stay different when two are open.
 */
let count = 0;

/** `answer` is the pressed button's index, or `null` when the dialog went away without one. */
export function openDialog({ title, message, body, buttons, dismissible = true }: Content): {
  answer: Promise<number | null>;
  close(): void;
} {
  count += 1;
  const id = `preview-dialog-${count}`;
  const dialog = element('dialog');
  dialog.className = 'preview-dialog';
  dialog.role = 'alertdialog';
  dialog.setAttribute('aria-labelledby', `${id}-title`);
  // Set only with a message, as otherwise no element would have this id.
  if (message) dialog.setAttribute('aria-describedby', `${id}-message`);

  const footer = element('footer');
  dialog.append(element('style', STYLE), element('h2', title, `${id}-title`));
  if (message) dialog.append(element('p', message, `${id}-message`));
  if (body) dialog.append(body);
  dialog.append(footer);

  // Stays `null` unless a button is pressed. `onclose` reads it, so every way of closing ends in
  // the same place.
  let pressed: number | null = null;
  for (const [index, text] of buttons.entries()) {
    const button = element('button', text);
    button.type = 'button';
    button.onclick = () => {
      pressed = index;
      dialog.close();
    };
    footer.append(button);
  }
  // A tap beside the dialog lands on the dialog element itself, outside its box.
  dialog.onclick = ({ target, clientX, clientY }) => {
    // A tap on the dialog's own padding has the dialog as its target too, so the box is measured:
    // with its left edge at 100, a tap at 90 is beside it and one at 110 is not. The target still
    // counts, because a button pressed by key may report a click at 0, 0.
    const { left, right, top, bottom } = dialog.getBoundingClientRect();
    const beside = clientX < left || clientX > right || clientY < top || clientY > bottom;
    if (dismissible && target === dialog && beside) dialog.close();
  };
  // Escape raises `cancel` before the dialog closes; preventing it asks the browser to keep the
  // dialog open.
  dialog.oncancel = (event) => {
    if (!dismissible) event.preventDefault();
  };

  // Resolves once the dialog has closed and left the page. It never rejects, so callers need to
  // handle only an index or `null`.
  const answer = new Promise<number | null>((resolve) => {
    dialog.onclose = () => {
      dialog.remove();
      resolve(pressed);
    };
  });
  // Must come before `showModal`, which throws for a dialog that isn't in the document.
  document.body.append(dialog);
  dialog.showModal();
  // Closing from outside settles `answer` as well, with `null` if no button was pressed.
  return { answer, close: () => dialog.close() };
}
