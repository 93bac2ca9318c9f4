import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { fitSize } from '../crop';

interface Props {
  uri: string;
  label?: string;
  onError?(): void;
}

/**
 * A photo as large as its place allows, on white where it is transparent: on a dark screen, most drawings without a
 * background would be gone.
 */
export function WholePhoto({ uri, label, onError }: Props) {
  const [room, setRoom] = useState({ width: 0, height: 0 });
  const [photo, setPhoto] = useState({ width: 0, height: 0 });
  const { w: width, h: height } = fitSize(photo.width, photo.height, room.width, room.height);
  // Not before the photo shows: the white would flash.
  const measure = () =>
    Image.getSize(
      uri,
      (width, height) => setPhoto({ width, height }),
      () => {},
    );
  return (
    <View onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout)} style={s.room}>
      <View style={[s.ground, { width, height }]} />
      <Image
        source={{ uri }}
        aria-label={label}
        resizeMode="contain"
        onLoad={measure}
        onError={onError}
        style={StyleSheet.absoluteFill}
      />
    </View>
  );
}

const s = StyleSheet.create({
  room: { flex: 1, alignItems: 'center', justifyContent: 'center', width: '100%' },
  ground: { backgroundColor: '#fff' },
});
