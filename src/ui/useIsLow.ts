import { useWindowDimensions } from 'react-native';

/** Whether the window is low, as that of a phone on its side or with its keyboard open. */
export const useIsLow = () => useWindowDimensions().height < 480;
