// Dormant: checks and texts for the staff's page of server alerts, which no screen shows yet.

import { labelsOf } from './wording';

export const ALERTAS_REFRESH_MS = 30_000;

export const ALERTA_ESTADO_TEXTO = { aberto: 'Aberto', reconhecido: 'Reconhecido', resolvido: 'Resolvido' };

export const ALERTA_GRAVIDADE_TEXTO = { critico: 'Crítico', aviso: 'Aviso' };

export const ALERTA_ACAO_TEXTO = {
  abrir: 'abriu',
  escalar: 'escalou para crítico',
  reconhecer: 'reconheceu',
  resolver: 'resolveu',
  resolver_auto: 'resolveu sozinho (voltou ao normal)',
  canal: 'mudou os canais',
};

/** An alert about a server, as the staff get it. */
export interface Alerta {
  estado: keyof typeof ALERTA_ESTADO_TEXTO;
  gravidade: keyof typeof ALERTA_GRAVIDADE_TEXTO;
  atualizado_em: number;
}

export interface ResumoAlertas {
  criticos: number;
  abertos: number;
}

export const alertaAcaoTexto = labelsOf(ALERTA_ACAO_TEXTO);

const weight = ({ gravidade }: Alerta): number => Number(gravidade === 'critico');

/** The critical ones first, then the newest. */
export const filtrarAlertas = <T extends Alerta>(alerts: readonly T[], estado = '', gravidade = ''): T[] =>
  alerts
    .filter((alert) => (!estado || alert.estado === estado) && (!gravidade || alert.gravidade === gravidade))
    .sort((a, b) => weight(b) - weight(a) || b.atualizado_em - a.atualizado_em);

export const alertaAcoes = ({ estado }: Pick<Alerta, 'estado'>): { reconhecer: boolean; resolver: boolean } => ({
  reconhecer: estado === 'aberto',
  resolver: estado !== 'resolvido',
});

/** The number on the badge. */
export const alertaSelo = (summary?: ResumoAlertas | null): number => summary?.criticos || summary?.abertos || 0;

export const parseDestinatarios = (text: string): string[] => [...new Set(text.split(/[\s,;]+/).filter(Boolean))];

export const emailValido = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
