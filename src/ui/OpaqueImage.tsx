import { type ComponentProps, useReducer } from 'react';
import { Image } from 'react-native';

/**
 * An `Image` that is white where it is transparent: in a dark theme, most drawings without a background would be gone.
 */
export function OpaqueImage({ style, ...image }: Omit<ComponentProps<typeof Image>, 'onLoad'>) {
  // Not before the picture shows: the white would flash.
  const [shows, show] = useReducer(() => true, false);
  return <Image {...image} onLoad={show} style={[style, shows && WHITE]} />;
}

const WHITE = { backgroundColor: '#fff' };
