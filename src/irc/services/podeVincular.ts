import { transporteDisponivel } from './transport';

/** The server does the linking, but it is offered only where the app knows partner networks at all. */
export const podeVincular = (): boolean => transporteDisponivel();
