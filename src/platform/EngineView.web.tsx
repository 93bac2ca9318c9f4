/** A browser runs the engine itself. */
export const EngineView = () => null;
