/** A browser has WebAssembly and a compiler for scripts, and so needs no hidden pages. */
export const HiddenPages = () => null;
