import { configure } from '@testing-library/react-native';
import { Platform } from 'react-native';
import { phone } from 'tests/phone';
import { assertKeysAreKnown } from 'tests/phone/storedKeys';

// Animations end at once; otherwise they would continue long after a test has checked the screen.
Object.assign(Platform.constants, { isDisableAnimations: true });

// Waits longer on a busy machine; a real error still fails.
configure({ asyncUtilTimeout: 5000 });

beforeEach(() => phone.reset());
afterEach(assertKeysAreKnown);
afterAll(() => phone.reset());
