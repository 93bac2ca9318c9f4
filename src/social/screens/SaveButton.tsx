/*
 * Draws the bookmark toggle of a post: `saved` picks the label, colour and fill, and the parent
 * holds the state. The negative margin cancels the padding, so the pressable area grows by 8
 * without moving its neighbours.
 */
import { Pressable } from 'react-native';
import { Icon } from '../../ui/Icon';
import { pressedState } from '../../ui/pressed';

interface Props {
  saved: boolean;
  onPress(): void;
  color: string;
  /** The colour while it is saved. */
  on: string;
  size?: number;
}

export const SaveButton = ({ saved, onPress, color, on, size = 20 }: Props) => (
  <Pressable
    role="button"
    aria-label={saved ? 'Remover dos salvos' : 'Salvar'}
    {...pressedState(saved)}
    hitSlop={8}
    onPress={onPress}
    style={({ pressed }) => ({ margin: -8, padding: 8, borderRadius: 8, opacity: pressed ? 0.6 : 1 })}
  >
    <Icon n="bookmark" s={size} c={saved ? on : color} fill={saved ? on : 'none'} />
  </Pressable>
);
