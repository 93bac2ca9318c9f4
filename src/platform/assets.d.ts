/** The addresses at which the bundler serves these files. */
declare module '*.wasm' {
  const address: string;
  export default address;
}
declare module '*.woff2' {
  const address: string;
  export default address;
}
declare module 'react-native-web/dist/exports/InteractionManager' {
  const manager: { setDeadline(ms: number): void };
  export default manager;
}
