/*
 * Renders plain, nested and monospaced text and compares the flattened styles that reach the
 * native text.
 */
import { render, screen } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';
import { fontFamilies } from '../theme/tokens';
import { AppText } from './AppText';

const styleOf = (words: string) => StyleSheet.flatten(screen.getByText(words).props.style);

test('each weight comes from its own font file, also inside another text', async () => {
  await render(
    <>
      <AppText type="bodyM">plain</AppText>
      <AppText type="titleM">
        <AppText>in a title</AppText>
        <AppText style={{ fontWeight: '400' }}>lighter</AppText>
      </AppText>
      <AppText style={{ fontFamily: fontFamilies.mono, fontWeight: '700' }}>code</AppText>
    </>,
  );
  expect(styleOf('plain')).toMatchObject({ fontFamily: 'Inter', fontSize: 16 });
  // Nothing but the font file is set here: size and colour come from the outer text, and repeating
  // them would override it.
  expect(styleOf('in a title')).toEqual({ fontFamily: 'Inter-Bold' });
  expect(styleOf('lighter')).toEqual({ fontFamily: 'Inter' });
  // A family other than the app's own keeps its `fontWeight`.
  expect(styleOf('code')).toMatchObject({ fontFamily: 'Menlo', fontWeight: '700' });
});
