// Dormant: the form of somebody who wants to build apps for the network, which no screen shows yet.

import { letters, squeeze } from '../base/strings';

export const DEVELOPER_LIMITS = {
  nomeMin: 2,
  nomeMax: 60,
  empresaMax: 80,
  siteMax: 200,
  criarMin: 30,
  criarMax: 1000,
  dadosMin: 20,
  dadosMax: 600,
  emailMax: 120,
  notaMax: 500,
  reenvioDias: 7,
} as const;

/** What somebody tells about themselves to build apps. */
export interface DeveloperForm {
  tipo: 'pessoa' | 'empresa' | '';
  nome_publico: string;
  empresa: string;
  site: string;
  o_que_vai_criar: string;
  uso_de_dados: string;
  contato_email: string;
  aceitou_termos: boolean;
}

const hasLength = (text: string, min: number, max: number) => letters(text) >= min && letters(text) <= max;

/** The first validation error of the form; null when it can be sent. */
export function developerFormError(form: DeveloperForm): string | null {
  const { nomeMin, nomeMax, empresaMax, siteMax, criarMin, criarMax, dadosMin, dadosMax, emailMax } = DEVELOPER_LIMITS;
  const name = squeeze(form.nome_publico);
  const site = form.site.trim();
  const email = form.contato_email.trim();
  if (form.tipo !== 'pessoa' && form.tipo !== 'empresa') return 'Escolha se você é pessoa ou empresa.';
  if (!hasLength(name, nomeMin, nomeMax)) return `O nome público precisa ter de ${nomeMin} a ${nomeMax} letras.`;
  if (/vorla/i.test(name)) return 'O nome público não pode usar "Vorla" (a pessoa acharia que o app é nosso).';
  if (!hasLength(squeeze(form.empresa), 0, empresaMax)) return `Nome da empresa de até ${empresaMax} letras.`;
  if (site && (site.length > siteMax || !/^https:\/\/[^\s/$.?#]\S*$/i.test(site))) {
    return `O site precisa começar com https:// (até ${siteMax} letras).`;
  }
  if (!hasLength(form.o_que_vai_criar.trim(), criarMin, criarMax)) {
    return `Conte o que vai criar em ${criarMin} a ${criarMax} letras.`;
  }
  if (!hasLength(form.uso_de_dados.trim(), dadosMin, dadosMax)) {
    return `Diga quais dados e escopos pretende usar em ${dadosMin} a ${dadosMax} letras.`;
  }
  if (email && (email.length > emailMax || !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email))) {
    return 'E-mail de contato inválido.';
  }
  return form.aceitou_termos ? null : 'Aceite os termos para desenvolvedores.';
}

export interface DeveloperAccount {
  status: string;
  /** A refused application may be sent again from `reenvio_em` on. */
  application?: { reenvio_em?: number };
}

export const developerRetryBlocked = ({ status, application }: DeveloperAccount, now = Date.now()): boolean =>
  status === 'rejected' && now < (application?.reenvio_em ?? 0);
