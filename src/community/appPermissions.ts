import { asText, type Json, own, texts } from '../base/json';
import type { AppEntry } from './apps';

export const APP_PERMISSION_GROUP_LABEL = {
  mensagens: 'Mensagens e avisos',
  canal: 'Canal',
  dados: 'Dados do app',
  jogos: 'Jogos',
  apps: 'Outros apps',
  servidor: 'Servidor do app',
};

export const APP_PERMISSION_RISK_LABEL = { baixo: 'Risco baixo', medio: 'Risco médio', alto: 'Risco alto' };

/** `calls`: the API calls that the permission allows a mini-app's frame, separated by blanks. */
const can = (
  group: keyof typeof APP_PERMISSION_GROUP_LABEL,
  risk: keyof typeof APP_PERMISSION_RISK_LABEL,
  label: string,
  text: string,
  calls?: string,
) => ({ label, text, group, risk, calls: calls?.split(' ') ?? [] });

/** All that an app can ask for. Every list of permissions is in this order. */
export const APP_PERMISSION_INFO = {
  'lembretes.ler': can('mensagens', 'baixo', 'Ver seus lembretes', 'Ver a lista dos seus lembretes', 'reminders'),
  'lembretes.criar': can(
    'mensagens',
    'baixo',
    'Marcar lembretes',
    'Marcar e cancelar lembretes para você',
    'remind cancelReminder',
  ),
  'agendar.ler': can(
    'mensagens',
    'baixo',
    'Ver mensagens agendadas',
    'Ver as mensagens que você agendou no canal',
    'scheduled',
  ),
  'agendar.criar': can(
    'mensagens',
    'medio',
    'Agendar mensagens',
    'Agendar e cancelar mensagens suas (você confirma cada uma)',
    'schedule cancelScheduled',
  ),
  notificacoes: can(
    'mensagens',
    'medio',
    'Avisos na Caixa de entrada',
    'Mandar avisos para sua Caixa de entrada (até 20 por hora)',
    'notify',
  ),
  enquetes: can('canal', 'medio', 'Mandar enquetes', 'Mandar enquetes no canal (você confirma cada uma)', 'poll'),
  eventos: can('canal', 'medio', 'Marcar eventos', 'Marcar eventos no canal (você confirma cada um)', 'event'),
  'boasvindas.ler': can(
    'canal',
    'baixo',
    'Ler boas-vindas e regras',
    'Ler a mensagem de boas-vindas e as regras do canal',
    'welcome',
  ),
  'boasvindas.escrever': can(
    'canal',
    'alto',
    'Mudar boas-vindas e regras',
    'Mudar a mensagem de boas-vindas e as regras do canal (só quem cuida do canal grava)',
    'setWelcome',
  ),
  'estado.ler': can(
    'dados',
    'baixo',
    'Ler o estado do app',
    'Ler o estado do app no canal (o mesmo para todo mundo)',
    'state',
  ),
  'estado.escrever': can(
    'dados',
    'medio',
    'Gravar o estado do app',
    'Gravar o estado do app no canal (vale para todo mundo)',
    'setState',
  ),
  'cartoes.enviar': can(
    'mensagens',
    'medio',
    'Mandar cartões',
    'Mandar cartões na conversa em seu nome (você confirma uma vez por app aberto)',
    'card',
  ),
  'jogos.rodadas': can(
    'jogos',
    'medio',
    'Rodadas de jogo',
    'Abrir, responder e fechar rodadas com resposta secreta e dar pontos',
    'openRound answerRound round closeRound zembaroo',
  ),
  'jogos.placar': can('jogos', 'baixo', 'Ver o placar', 'Mostrar o placar do canal', 'scores'),
  'jogos.ranking.zerar': can(
    'jogos',
    'alto',
    'Zerar o ranking',
    'Zerar o placar do canal (só quem cuida do canal)',
    'resetScores',
  ),
  'armazenamento.canal.ler': can(
    'dados',
    'baixo',
    'Ler dados do canal',
    'Ler os dados que o app guarda no canal (todos do canal veem)',
    'store.get store.list',
  ),
  'armazenamento.canal.escrever': can(
    'dados',
    'medio',
    'Gravar dados no canal',
    'Gravar dados do app no canal (até 1 MB, valem para todos do canal)',
    'store.set store.delete store.add',
  ),
  'armazenamento.pessoa.ler': can(
    'dados',
    'baixo',
    'Ler seus dados',
    'Ler os dados que o app guarda só para você',
    'store.get store.list',
  ),
  'armazenamento.pessoa.escrever': can(
    'dados',
    'baixo',
    'Gravar seus dados',
    'Gravar dados do app só para você (até 1 MB)',
    'store.set store.delete store.add',
  ),
  'mensagens.enviar_como_bot': can(
    'mensagens',
    'alto',
    'Mandar como bot',
    'Mandar mensagens e cartões com botões pela conta de bot do app (1 por segundo em cada canal)',
    'botSend',
  ),
  'webhooks.entrada': can(
    'servidor',
    'alto',
    'Receber do servidor do app',
    'Receber chamadas assinadas do servidor do app (viram mensagens do bot)',
  ),
  'webhooks.saida': can(
    'servidor',
    'alto',
    'Avisar o servidor do app',
    'Avisar o servidor do app de comandos, cliques e eventos (com assinatura)',
    'emit',
  ),
  'apps:usar:enquete': can(
    'apps',
    'medio',
    'Usar o app Enquete',
    'Usar o app Enquete para mandar enquetes (você confirma cada uma)',
    'apps',
  ),
  'apps:usar:eventos': can(
    'apps',
    'medio',
    'Usar o app Eventos',
    'Usar o app Eventos para marcar eventos (você confirma cada um)',
    'apps',
  ),
  'apps:usar:lembretes': can(
    'apps',
    'baixo',
    'Usar o app Lembretes',
    'Usar o app Lembretes para marcar lembretes para você',
    'apps',
  ),
  'apps:usar:agendar': can(
    'apps',
    'medio',
    'Usar o app Agendar mensagem',
    'Usar o app Agendar mensagem para agendar mensagens suas (você confirma cada uma)',
    'apps',
  ),
};

export type AppPermission = keyof typeof APP_PERMISSION_INFO;

const ALL = Object.keys(APP_PERMISSION_INFO) as AppPermission[];

/** What each permission lets an app do. */
export const APP_PERMISSIONS = Object.fromEntries(ALL.map((one) => [one, APP_PERMISSION_INFO[one].text]));

/** An app may ask for all permissions of these families by the family's name. */
export const APP_PERMISSION_ALIASES = Object.fromEntries(
  ['lembretes', 'agendar', 'boasvindas', 'estado', 'cartoes', 'jogos', 'armazenamento'].map((family) => [
    family,
    ALL.filter((one) => one.startsWith(`${family}.`)),
  ]),
);

/** The API calls of a mini-app's frame, each with the first permission that allows it. */
export const APP_CALLS: Record<string, AppPermission> = {};
for (const one of ALL) for (const call of APP_PERMISSION_INFO[one].calls) APP_CALLS[call.split('.')[0]!] ??= one;

/** Calls that need no permission. Dormant, like `isAppPermission`: no screen runs mini-apps yet. */
export const APP_FREE_CALLS = ['modal'];

export const isAppPermission = (value: unknown): value is AppPermission => ALL.includes(value as AppPermission);

/** Resolves the aliases in what an app asks for, and removes duplicates. */
export function expandAppPermissions(asked: unknown): AppPermission[] {
  const names = new Set(texts(asked).flatMap((name) => own(APP_PERMISSION_ALIASES, name) ?? name));
  return ALL.filter((one) => names.has(one));
}

/** What the staff has not approved yet. Dormant, like the two below: no screen reviews or runs mini-apps yet. */
export function pendingAppPermissions(app: AppEntry): AppPermission[] {
  const approved = expandAppPermissions(app.approved_permissions);
  return expandAppPermissions(app.permissions).filter((one) => !approved.includes(one));
}

/** What an app may use: all that it asks for, unless a review left some out. */
export function grantedAppPermissions(app: AppEntry): AppPermission[] {
  const isReviewed = app.scope !== 'user' && app.status === 'approved' && app.approved_permissions;
  const withheld = isReviewed ? pendingAppPermissions(app) : [];
  return expandAppPermissions(app.permissions).filter((one) => !withheld.includes(one));
}

/** The permission that a frame's call needs; that of "store" depends on whose data it reads or writes. */
export function appCallPermission(call: string, args: Json = {}, inChannel = true): AppPermission | undefined {
  if (call !== 'store') return own(APP_CALLS, call);
  const whose = args.scope === 'user' || !inChannel ? 'pessoa' : 'canal';
  return `armazenamento.${whose}.${['set', 'delete', 'add'].includes(asText(args.op)) ? 'escrever' : 'ler'}`;
}
