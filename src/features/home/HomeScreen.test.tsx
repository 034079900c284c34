/*
 * Runs two searches on Home: words without an answer bring up a message and leave the person
 * there, while words the tips can answer open them. The second search also shows that the field
 * works again after a miss.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { renderScreens } from 'tests/renderScreens';
import { restart } from 'tests/restart';
import { HomeScreen } from './HomeScreen';

beforeEach(restart);

test('the search opens the tips only where they have an answer', async () => {
  await renderScreens({ MainTabs: HomeScreen, TipsRights: null });
  const searchFor = async (words: string) => {
    await fireEvent.changeText(await screen.findByLabelText('Find reports, cases, tips, or support'), words);
    await fireEvent.press(screen.getByRole('button', { name: 'Search KoraLune' }));
  };
  await searchFor('qwertz');
  await screen.findByText('No quick match');
  screen.getByText('Use the cards below to open the main journeys.');
  await searchFor('P3 form');
  await screen.findByText('at TipsRights');
});
