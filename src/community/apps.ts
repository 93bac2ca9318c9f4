import { texts } from '../base/json';

/** A channel app as the product API lists it. */
export interface AppEntry {
  id: string;
  name: string;
  description?: string;
  /** For its owner, for one channel, or for the marketplace. */
  scope?: 'user' | 'channel' | 'public';
  status?: 'pending' | 'approved' | 'rejected';
  /** Whom a public app can be installed for. */
  reach?: ('user' | 'room')[];
  installed?: boolean;
  owner?: string;
  /** The channel of a channel's own app. */
  room_id?: string;
  default?: boolean;
  category?: string;
  view?: string;
  commands?: { name: string; description?: string; min_level?: number }[];
  permissions?: string[];
  approved_permissions?: string[];
  server?: boolean;
  server_commands?: string[];
}

const reaches = ({ scope, reach }: AppEntry, whom: 'user' | 'room', usual: boolean) =>
  scope === 'public' && (reach?.includes(whom) ?? usual);

export const forUsers = (app: AppEntry): boolean => reaches(app, 'user', false);

/** Public apps are for channels unless they say otherwise. */
export const forRooms = (app: AppEntry): boolean => reaches(app, 'room', true);

/** What each permission lets an app do. */
export const APP_PERMISSIONS: Record<string, string> = {
  'lembretes.ler': 'Ver a lista dos seus lembretes',
  'lembretes.criar': 'Marcar e cancelar lembretes para você',
  'agendar.ler': 'Ver as mensagens que você agendou no canal',
  'agendar.criar': 'Agendar e cancelar mensagens suas (você confirma cada uma)',
  notificacoes: 'Mandar avisos para sua Caixa de entrada (até 20 por hora)',
  enquetes: 'Mandar enquetes no canal (você confirma cada uma)',
  eventos: 'Marcar eventos no canal (você confirma cada um)',
  'boasvindas.ler': 'Ler a mensagem de boas-vindas e as regras do canal',
  'boasvindas.escrever': 'Mudar a mensagem de boas-vindas e as regras do canal (só quem cuida do canal grava)',
  'estado.ler': 'Ler o estado do app no canal (o mesmo para todo mundo)',
  'estado.escrever': 'Gravar o estado do app no canal (vale para todo mundo)',
  'cartoes.enviar': 'Mandar cartões na conversa em seu nome (você confirma uma vez por app aberto)',
  'jogos.rodadas': 'Abrir, responder e fechar rodadas com resposta secreta e dar pontos',
  'jogos.placar': 'Mostrar o placar do canal',
  'jogos.ranking.zerar': 'Zerar o placar do canal (só quem cuida do canal)',
  'armazenamento.canal.ler': 'Ler os dados que o app guarda no canal (todos do canal veem)',
  'armazenamento.canal.escrever': 'Gravar dados do app no canal (até 1 MB, valem para todos do canal)',
  'armazenamento.pessoa.ler': 'Ler os dados que o app guarda só para você',
  'armazenamento.pessoa.escrever': 'Gravar dados do app só para você (até 1 MB)',
  'mensagens.enviar_como_bot':
    'Mandar mensagens e cartões com botões pela conta de bot do app (1 por segundo em cada canal)',
  'webhooks.entrada': 'Receber chamadas assinadas do servidor do app (viram mensagens do bot)',
  'webhooks.saida': 'Avisar o servidor do app de comandos, cliques e eventos (com assinatura)',
  'apps:usar:enquete': 'Usar o app Enquete para mandar enquetes (você confirma cada uma)',
  'apps:usar:eventos': 'Usar o app Eventos para marcar eventos (você confirma cada um)',
  'apps:usar:lembretes': 'Usar o app Lembretes para marcar lembretes para você',
  'apps:usar:agendar': 'Usar o app Agendar mensagem para agendar mensagens suas (você confirma cada uma)',
};

/** An app may ask for all permissions of these families by the family's name. */
const FAMILIES = ['lembretes', 'agendar', 'boasvindas', 'estado', 'cartoes', 'jogos', 'armazenamento'];

/** The permissions behind what an app asks for, each once, in the order of `APP_PERMISSIONS`. */
export function expandAppPermissions(asked: unknown): string[] {
  const names = new Set(texts(asked));
  const families = FAMILIES.filter((family) => names.has(family));
  return Object.keys(APP_PERMISSIONS).filter(
    (permission) => names.has(permission) || families.some((family) => permission.startsWith(`${family}.`)),
  );
}
