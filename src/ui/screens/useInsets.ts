// The space taken by the system's bars and the camera; zero where it was not measured.
import { use } from 'react';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';

const NONE = { top: 0, right: 0, bottom: 0, left: 0 };

export const useInsets = () => use(SafeAreaInsetsContext) ?? NONE;
