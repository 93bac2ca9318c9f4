/** A browser does itself what a phone needs them for. */
export const HiddenPages = () => null;
