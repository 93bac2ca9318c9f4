import type { ReactNode } from 'react';
import { Text, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { IconBtn } from './IconBtn';
import { Layer } from './Layer';
import { styles, useStyles } from './theme';
import { useBack } from './useBack';

interface Props {
  /** What a screen reader calls it. */
  label: string;
  /** What its bar says, the name in bold. */
  name: string;
  detail?: string;
  /** Before the button that closes it. */
  tools?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

/** A picture or a film over the whole screen. */
export function Lightbox({ label, name, detail, tools, onClose, children }: Props) {
  const s = useStyles(makeStyles);
  const insets = useSafeAreaInsets();
  useBack(onClose);
  return (
    <Layer label={label}>
      <View style={[s.screen, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
        <View style={s.bar}>
          <Text numberOfLines={1} style={s.about}>
            <Text style={s.name}>{name}</Text>
            {detail}
          </Text>
          {tools}
          <IconBtn n="x" label="Fechar" size={44} color="#fff" onPress={onClose} />
        </View>
        {children}
      </View>
    </Layer>
  );
}

const makeStyles = styles((t) => ({
  screen: { flex: 1, backgroundColor: '#000' },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 56, paddingLeft: 16, paddingRight: 6 },
  about: { flex: 1, fontFamily: t.font, fontSize: 15, color: '#f2efec' },
  name: { fontWeight: '700' },
}));
