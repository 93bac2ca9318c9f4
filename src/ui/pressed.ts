import { Platform } from 'react-native';

/** A toggle button's state for screen readers. React Native has no `aria-pressed`: phones get `aria-selected`. */
export const pressedState = (on: boolean) => (Platform.OS === 'web' ? { 'aria-pressed': on } : { 'aria-selected': on });
