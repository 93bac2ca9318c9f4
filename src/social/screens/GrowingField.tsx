import { Text, TextInput, type TextInputProps, View } from 'react-native';
import { useTheme } from '../../ui/theme';

interface Props extends TextInputProps {
  /** Minimum and maximum height; beyond the maximum the text scrolls. */
  from: number;
  to: number;
}

/** A text area that grows with its text: an invisible copy of the text sets its height. */
export function GrowingField({ from, to, style, ...input }: Props) {
  const { mf } = useTheme();
  return (
    <View style={{ flex: 1 }}>
      <Text aria-hidden style={[style, { minHeight: from, maxHeight: to, overflow: 'hidden', opacity: 0 }]}>
        {`${input.value} `}
      </Text>
      <TextInput
        multiline
        placeholderTextColor={mf}
        {...input}
        style={[style, { position: 'absolute', width: '100%', height: '100%', textAlignVertical: 'top' }]}
      />
    </View>
  );
}
