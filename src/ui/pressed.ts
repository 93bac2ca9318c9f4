import { Platform } from 'react-native';

/** Tells that a button is on: phones call it selected, browsers pressed. */
export const pressedState = (on: boolean) => (Platform.OS === 'web' ? { 'aria-pressed': on } : { 'aria-selected': on });
