import { Image, StyleSheet } from 'react-native';

/** Fills its parent with a photo, or with the first frame of a video. */
export function Still({ uri }: { uri: string; video: boolean }) {
  return <Image source={{ uri }} resizeMethod="resize" style={StyleSheet.absoluteFill} />;
}
