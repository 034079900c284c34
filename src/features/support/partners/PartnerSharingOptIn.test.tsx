/*
 * Checks the form for sharing a report with a partner, and the hook that lists the partners on
 * offer. The form is controlled, so a small wrapper holds its value and each press goes through
 * onChange and back into the form. The hook is tested against overrides of the runtime
 * configuration, both for the partners it returns and for keeping the same array.
 */
import { act, fireEvent, render, renderHook, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { clearRuntimeConfigOverride, setRuntimeConfigOverride } from '~/core/config/runtimeConfig';
import { PartnerSharingOptIn } from './PartnerSharingOptIn';
import { useOfferedPartners } from './useOfferedPartners';

function Card({ partner, callbackAvailable = true }: { partner?: string; callbackAvailable?: boolean }) {
  const [value, setValue] = useState({ requested: false, callbackRequested: false, phoneInput: '' });
  return (
    <PartnerSharingOptIn
      pathway="referral"
      partnerStableId={partner}
      callbackAvailable={callbackAvailable}
      value={value}
      onChange={setValue}
    />
  );
}
/**
 * These are functions so that each call looks the element up again after a change.
 */
const share = () => screen.getByRole('switch', { name: /^Also share with/ });
const callback = () => screen.getByRole('switch', { name: /call me back/ });
const number = () => screen.getByLabelText(/^Kenyan mobile number/);

test('what sharing means stands there before anything is agreed, and the number before the call', async () => {
  await render(<Card />);
  expect(screen.queryByText('What sharing with DORVA means')).toBeNull();
  await fireEvent.press(share());
  expect(screen.getByRole('header', { name: 'What sharing with DORVA means' })).toBeTruthy();
  expect(screen.queryByLabelText(/^Kenyan mobile number/)).toBeNull();

  await fireEvent.press(callback());
  // One digit is missing, so the sentence of consent must not appear yet.
  await fireEvent.changeText(number(), '0712 345 67');
  expect(screen.queryByText(/may call me on/)).toBeNull();
  await fireEvent.changeText(number(), '0712 345 678');
  expect(screen.getByText('I agree that DORVA may call me on 0712 345 678.')).toBeTruthy();

  // Switching sharing off and on again takes back the wish for a call, which must be agreed to
  // anew. The typed number survives, as the last line of the test shows.
  await fireEvent.press(share());
  await fireEvent.press(share());
  expect(callback()).not.toBeChecked();
  await fireEvent.press(callback());
  expect(number().props.value).toBe('0712 345 678');
});

test('a partner that calls nobody asks for no number, and one without texts is called "this partner"', async () => {
  await render(<Card partner="stranger" callbackAvailable={false} />);
  expect(screen.getByText('Share with this partner (optional)')).toBeTruthy();
  await fireEvent.press(share());
  expect(screen.queryByRole('switch', { name: /call me back/ })).toBeNull();
});

test('the offered partners follow the configuration, and stay the same list while they are the same', async () => {
  const omvera = { stableId: 'omvera', followUpVersion: 'partner-follow-up.omvera.v1', pathways: ['referral'] };
  // act() lets the hook render with the new configuration before the next line reads its result.
  const offer = (entry: object, features = {}) =>
    act(() => setRuntimeConfigOverride({ partnerProviders: [entry], features }));
  const { result } = await renderHook(useOfferedPartners);
  expect(result.current).toEqual([]);
  await offer(omvera);
  const held = result.current;
  expect(held.map(({ name }) => name)).toEqual(['OMVERA']);
  // The configuration changes but the partner does not, and toBe compares identity: an equal but
  // new array would fail.
  await offer(omvera, { other: true });
  expect(result.current).toBe(held);
  await offer({ ...omvera, pathways: ['escalate'] });
  expect(result.current).not.toBe(held);
  await act(() => clearRuntimeConfigOverride());
  expect(result.current).toEqual([]);
});
