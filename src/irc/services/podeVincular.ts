import { transporteDisponivel } from './transport';

/** The server does the linking, but it is offered only on devices that can connect to partner networks themselves. */
export const podeVincular = (): boolean => transporteDisponivel();
