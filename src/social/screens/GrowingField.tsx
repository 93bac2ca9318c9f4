import { Text, TextInput, type TextInputProps, View } from 'react-native';
import { useTheme } from '../../ui/theme';

interface Props extends TextInputProps {
  /** Its least and greatest height; beyond that it scrolls. */
  from: number;
  to: number;
}

/** A field of several lines that is as high as its text: an unseen copy of the text gives it its size. */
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
