import { DAY, daysAhead, HOUR, MINUTE } from '../base/calendar';
import { type Cell, cell } from '../base/cell';
import { dayAndMonth, sameYear } from '../base/dates';
import { letters, squeeze } from '../base/strings';
import { localpart } from '../text/nick';

/** A password for one outside app; it never opens the account itself. */
export interface AppPassword {
  id: string;
  name: string;
  /** An id of `APP_PASSWORD_KINDS`; "irc" or none for an IRC client of no particular program. */
  kind?: string;
  created_at: number;
  last_used_at?: number;
  last_ip?: string;
  /** In groups with hyphens between them. Only the reply that creates the password has it. */
  password?: string;
}

export interface IrcAddress {
  host?: string;
  port?: number;
}

/** The account's standing on the gateway for outside IRC clients. */
export interface IrcAccess extends IrcAddress {
  allowed: boolean;
  reason?: string;
  /** False while the staff have the whole gateway switched off. */
  enabled?: boolean;
  /** A gateway on the developer's own machine. */
  dev?: IrcAddress;
}

export interface AppPasswordList {
  passwords: AppPassword[];
  irc?: IrcAccess;
}

export const APP_PASSWORDS_MAX = 10;
export const APP_PASSWORD_NAME_MAX = 40;
export const IRC_DEFAULT_HOST = 'irc.vorla.example';
export const IRC_DEFAULT_PORT = 6697;
export const IRC_PASSWORD_PLACEHOLDER = '<sua-senha>';
export const IRC_OFF_NOTICE = 'O gateway IRC está desligado pela equipe.';
export const IRC_LOCAL_HINT =
  'Endereço local, só para testar no seu computador. O certificado é de desenvolvimento: o cliente vai avisar que não é confiável, aceite (ou desligue a verificação do certificado só para este servidor).';

const REASON_MAX = 200;

export const APP_PASSWORD_KINDS = [
  { id: 'mirc', label: 'mIRC', hint: 'cliente IRC para Windows' },
  { id: 'weechat', label: 'WeeChat', hint: 'cliente IRC de terminal' },
  { id: 'hexchat', label: 'HexChat', hint: 'cliente IRC gráfico' },
  { id: 'irssi', label: 'irssi', hint: 'cliente IRC de terminal' },
  { id: 'api', label: 'API / bot', hint: 'scripts e integrações' },
  { id: 'outro', label: 'Outro app', hint: 'qualquer outro programa' },
];

interface IrcClient {
  label: string;
  /** A template with the placeholders {host}, {port}, {user} and {password}. */
  command: string;
  lastStep: string;
}

const CLIENTS = new Map<string, IrcClient>([
  [
    'irssi',
    {
      label: 'irssi',
      command: '/connect -tls {host} {port} {password} {user}',
      lastStep:
        'No irssi, digite o comando abaixo. Para guardar: /network add Vorla, /server add -tls -network Vorla {host} {port}, /save.',
    },
  ],
  [
    'weechat',
    {
      label: 'WeeChat',
      command:
        '/server add vorla {host}/{port} -tls -sasl_mechanism=plain -sasl_username={user} -sasl_password={password} -autoconnect',
      lastStep:
        'No WeeChat, digite o comando abaixo e depois /connect vorla. O WeeChat já usa SASL PLAIN com o usuário e a senha informados.',
    },
  ],
  [
    'hexchat',
    {
      label: 'HexChat',
      command: '/server -tls {host} {port} {user}:{password}',
      lastStep:
        'No HexChat, abra Rede > Lista de redes > Adicionar, marque "Usar SSL" e escolha "Login SASL (nome de usuário + senha)". Ou digite o comando abaixo.',
    },
  ],
  [
    'mirc',
    {
      label: 'mIRC',
      command: '/server -e {host} +{port} {user}:{password}',
      lastStep:
        'No mIRC, abra Opções > Conectar > Servidores, adicione o servidor com a porta +{port} (o + liga o TLS) e use usuário:senha no campo de senha. Ou digite o comando abaixo.',
    },
  ],
]);

export const IRC_CLIENTS = Array.from(CLIENTS, ([id, { label }]) => ({ id, label }));

export const ircClientOfKind = (kind?: string): string | null => (kind && CLIENTS.has(kind) ? kind : null);

export const isIrcKind = (kind?: string): boolean => !kind || kind === 'irc' || CLIENTS.has(kind);

export const appPasswordKindLabel = (kind?: string): string =>
  !kind || kind === 'irc' ? 'Cliente IRC' : (APP_PASSWORD_KINDS.find(({ id }) => id === kind)?.label ?? 'Outro app');

export const appPasswordKindsFor = (ircOn: boolean): typeof APP_PASSWORD_KINDS =>
  APP_PASSWORD_KINDS.filter(({ id }) => ircOn || !isIrcKind(id));

export const defaultAppPasswordKind = (ircOn: boolean): string => appPasswordKindsFor(ircOn)[0]?.id ?? 'outro';

export const appPasswordName = squeeze;

export const appPasswordNameError = (typed: string): string | null => {
  const name = appPasswordName(typed);
  if (!name) return 'Dê um nome para lembrar onde usa (como "Notebook irssi").';
  if (letters(name) > APP_PASSWORD_NAME_MAX) return `Até ${APP_PASSWORD_NAME_MAX} letras.`;
  return /[\0-\x1f\x7f]/.test(name) ? 'Sem caracteres de controle.' : null;
};

/** Dormant: the password is shown with its hyphens, as it has to be typed. */
export const appPasswordGroups = (password: string): string[] => password.split('-').filter(Boolean);

/** "3 mar", with the year when it is another one than now. */
export const shortDate = (time: number, now = Date.now()): string =>
  dayAndMonth(time) + (sameYear(time, now) ? '' : ` ${new Date(time).getFullYear()}`);

const usedWhen = (time: number, now: number): string => {
  const passed = Math.max(0, now - time);
  if (passed < MINUTE) return 'agora';
  if (passed < HOUR) return `há ${Math.floor(passed / MINUTE)} min`;
  if (passed < DAY) return `há ${Math.floor(passed / HOUR)} h`;
  const days = -daysAhead(time, now);
  if (days === 1) return 'ontem';
  return days < 30 ? `há ${days} dias` : `em ${shortDate(time, now)}`;
};

/** Dormant: the list of app passwords shows `lastUseLine`. */
export const lastUsedText = ({ last_used_at: time, last_ip: ip }: AppPassword, now = Date.now()): string =>
  time ? `Usada ${usedWhen(time, now)}${ip ? ` · de ${ip}` : ''}` : 'Nunca usada';

/** "Último uso: 03/03/2026, 14:05 · IP 192.0.2.7 (há 2 h)". */
export function lastUseLine({ last_used_at: time, last_ip: ip }: AppPassword, now: number): string {
  if (!time) return 'Último uso: nunca usada';
  const when = new Date(time).toLocaleString('pt-BR', { dateStyle: 'short', timeStyle: 'short' });
  return `Último uso: ${when}${ip ? ` · IP ${ip}` : ''} (${usedWhen(time, now)})`;
}

/** The address to show; `local` asks for the developer's own, when there is one. */
export const ircTarget = (irc?: IrcAccess | null, local = false): Required<IrcAddress> => {
  const { host, port } = (local && irc?.dev) || irc || {};
  return { host: host || IRC_DEFAULT_HOST, port: port || IRC_DEFAULT_PORT };
};

export const ircEnabled = (irc?: Pick<IrcAccess, 'enabled'> | null): boolean => irc?.enabled !== false;

/** Whether the gateway is on; it counts as on until the server says otherwise. */
export interface IrcGatewayStore extends Cell<boolean> {
  /** Asks the server once, even if that fails; `force` asks again. */
  load(force?: boolean): Promise<void>;
}

export function createIrcGatewayStore(loader: () => Promise<Pick<IrcAccess, 'enabled'>>): IrcGatewayStore {
  const isOn = cell(true);
  let loading: Promise<void> | undefined;
  const ask = () =>
    Promise.resolve()
      .then(loader)
      .then(
        (status) => isOn.set(ircEnabled(status)),
        () => {},
      );
  return {
    ...isOn,
    load(force = false) {
      if (force || !loading) loading = ask();
      return loading;
    },
  };
}

export const ircStatusText = (irc?: IrcAccess | null): string =>
  irc?.allowed ? 'Liberado para a sua conta' : irc?.reason?.trim() || 'O IRC não está liberado para a sua conta.';

const fill = (template: string, userId: string, target?: IrcAddress, password = ''): string => {
  const values: Record<string, string> = {
    host: target?.host || IRC_DEFAULT_HOST,
    port: String(target?.port || IRC_DEFAULT_PORT),
    user: localpart(userId),
    password,
  };
  return template.replace(/\{(host|port|user|password)\}/g, (_, name: string) => values[name]!);
};

export const ircConnectCommand = (
  client: string,
  userId: string,
  password = IRC_PASSWORD_PLACEHOLDER,
  target?: IrcAddress,
): string | undefined => {
  const command = CLIENTS.get(client)?.command;
  return command && fill(command, userId, target, password);
};

export const ircSteps = (client: string, userId: string, target?: IrcAddress): string[] | undefined => {
  const lastStep = CLIENTS.get(client)?.lastStep;
  const steps = [
    'Servidor: {host}',
    'Porta: {port} com TLS (conexão cifrada)',
    'Usuário: {user}',
    'Senha: a senha de app (SASL PLAIN)',
  ];
  return lastStep ? [...steps, lastStep].map((step) => fill(step, userId, target)) : undefined;
};

/** Dormant: the screens show `ircSteps`. */
export const ircConnectionLine = (userId: string, target?: IrcAddress): string =>
  fill('{host}:{port} (TLS) · usuário {user} · senha: a senha de app', userId, target);

/** Checks the reason that staff give for switching the gateway on or off. Dormant: no screen does that yet. */
export const ircGatewayReasonError = (reason: string): string | null => {
  if (!reason.trim()) return 'Diga o motivo; ele vai para a auditoria.';
  return letters(reason.trim()) > REASON_MAX ? 'Até 200 letras.' : null;
};
