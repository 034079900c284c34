import { configure } from '@testing-library/react-native';
import { Platform } from 'react-native';
import { phone } from 'tests/phone';

// Animations jump to their end; otherwise they would go on drawing long after a test looked.
Object.assign(Platform.constants, { isDisableAnimations: true });

// A busy machine takes its time; what never comes still fails.
configure({ asyncUtilTimeout: 5000 });

beforeEach(() => phone.reset());
afterAll(() => phone.reset());
