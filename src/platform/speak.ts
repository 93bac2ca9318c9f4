import { AccessibilityInfo } from 'react-native';

/** Has a screen reader say something that the screen doesn't name, until the next call; an empty text says nothing. */
export function speak(text: string): void {
  if (text) AccessibilityInfo.announceForAccessibility(text);
}
