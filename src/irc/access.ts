/*
 * Decides who may use outside IRC networks and which servers they may connect to. The age band and
 * the partner policy give a refusal text, where empty means allowed, and both access and
 * supervision are derived from that one answer. Separately, a stored consent is compared with the
 * current version of the rules, and a server with the list of partner networks. The functions keep
 * no state: callers pass in the policy, the consent and the list.
 */
import type { PartnerPolicy } from '../api/partnerNetworks';
import { parseJson, record } from '../base/json';
import { nickValido, normalizaHost } from './codec';
import { isActive, type PartnerNetwork } from './partnerNetwork';

/** Version of the rules below. Raising it asks everybody for their consent again. */
export const IRC_EXTERNO_REGRAS_VERSAO = 2;

/**
 * A consent stores the version and not these texts, so people who already accepted are asked about
 * a change only if the version rises with it.
 */
export const IRC_EXTERNO_REGRAS = [
  'Esta área conecta só a redes IRC parceiras do Vorla, liberadas pela equipe. Servidor fora da lista não conecta.',
  'As conversas daqui ficam fora do Vorla: não passam pelos nossos servidores, não ficam no Matrix, não têm histórico sincronizado entre aparelhos e a moderação do Vorla não alcança a rede de fora.',
  'Valem as regras de cada rede e de cada canal. O Vorla não controla quem fala com você nelas.',
  'Maiores de 18 anos usam livremente. Contas de 13 a 17 anos só usam com responsável vinculado no Family Center, que pode ler as conversas desta área. Menores de 13 anos não têm acesso.',
  'Sua senha da rede fica guardada só neste aparelho, no cofre do sistema. O Vorla nunca a recebe.',
  'Não use para spam, assédio, conteúdo ilegal ou para burlar bloqueios do Vorla ou de outra rede.',
];

export const IRC_EXTERNO_AVISO_SUPERVISAO = 'Seu responsável pode ver as conversas desta área.';
export const IRC_EXTERNO_AVISO_SUPERVISAO_LONGO =
  'Por você ter menos de 18 anos, o conteúdo das suas conversas nas outras redes é enviado ao Family Center e pode ser lido pelo seu responsável vinculado. Cada leitura fica registrada e você pode ver esse registro. O conteúdo é apagado automaticamente depois de alguns dias. Conversas do Vorla não são afetadas.';
/** Dormant: a partner's room names its network instead. */
export const IRC_EXTERNO_AVISO_FORA = 'Fora do Vorla · só neste aparelho';

export const NO_NETWORKS = 'Não foi possível carregar as redes parceiras. Confira sua conexão.';
export const NO_PARTNER = 'Esta rede não é parceira do Vorla, então não dá para conectar.';

type Policy = Partial<PartnerPolicy> | null;

/**
 * Adults pass whatever the policy is. A band that is none of the three known values, such as an
 * empty text, counts as under 13.
 */
function ageRefusal(band: string, policy?: Policy): string {
  if (band === '18+') return '';
  if (band === 'unknown') return 'Informe sua idade para saber se esta área está disponível.';
  if (band !== '13-17') return 'Outras redes IRC não estão disponíveis para menores de 13 anos.';
  // A policy that is missing or null refuses too, so minors get in only on an explicit yes.
  if (!policy?.menoresHabilitado) return 'Outras redes IRC ainda não estão disponíveis para a sua faixa de idade.';
  return policy.vinculado ? '' : 'Para usar esta área você precisa ter um responsável vinculado no Family Center.';
}

export function acessoIrcExterno(band: string, policy?: Policy): { ok: boolean; motivo: string } {
  const motivo = ageRefusal(band, policy);
  return { ok: !motivo, motivo };
}

/**
 * True only for minors who have access: without a linked guardian there is a refusal, and so no
 * supervised session.
 */
export const sessaoSupervisionada = (band: string, policy?: Policy): boolean =>
  band === '13-17' && !ageRefusal(band, policy);

/** Which version of the rules was accepted, and when. */
export interface RulesConsent {
  versao: number;
  em: number;
}

/**
 * Gives null unless both fields are numbers, so a stored version `"2"` counts as no consent.
 */
export function parseAceite(stored?: string | null): RulesConsent | null {
  const { versao, em } = record(parseJson(stored ?? ''));
  return typeof versao === 'number' && typeof em === 'number' ? { versao, em } : null;
}

/**
 * A consent to a later version also holds: 3 passes when the rules are at 2, while 1 does not.
 */
export const aceiteVale = (consent: RulesConsent | null): boolean =>
  !!consent && consent.versao >= IRC_EXTERNO_REGRAS_VERSAO;

/** A server is a partner only on the port and the transport that the staff listed. */
export const redePermitida = (
  networks: readonly PartnerNetwork[],
  host: string,
  porta: number,
  tls: boolean,
): PartnerNetwork | null =>
  networks.find(
    (one) => isActive(one) && normalizaHost(one.host) === normalizaHost(host) && one.porta === porta && one.tls === tls,
  ) ?? null;

/**
 * Gives the first reason against connecting, or an empty text when there is none.
 */
export function erroServidor(
  networks: readonly PartnerNetwork[],
  { host, porta, tls, nick }: { host: string; porta: number; tls: boolean; nick: string },
): string {
  // An empty list is taken as one that could not be loaded; otherwise each server would be called
  // no partner.
  if (!networks.length) return NO_NETWORKS;
  if (!redePermitida(networks, host, porta, tls)) return NO_PARTNER;
  return nickValido(nick) ? '' : 'Apelido inválido para esta rede.';
}
