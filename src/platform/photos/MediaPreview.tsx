import { StyleSheet } from 'react-native';
import { OpaqueImage } from '../../ui/OpaqueImage';

/** Fills its parent with a photo, or with the first frame of a video. */
export function MediaPreview({ uri }: { uri: string; video: boolean }) {
  return <OpaqueImage key={uri} source={{ uri }} resizeMethod="resize" style={StyleSheet.absoluteFill} />;
}
