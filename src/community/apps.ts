import { oneOf } from '../base/json';
import { fold } from '../base/strings';

/** An entry that an app adds to the menu of a message. */
export interface AppAction {
  id: string;
  label: string;
  icon?: string;
  /** The action is on the quick bar too. */
  hover?: boolean;
  items?: Pick<AppAction, 'id' | 'label' | 'icon'>[];
}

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
  actions?: AppAction[];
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

/** Dormant, like all that follows: no screen shows the app store yet. */
export const APP_CATEGORIES = [
  { id: 'produtividade', label: 'Produtividade' },
  { id: 'comunidade', label: 'Comunidade' },
  { id: 'jogos', label: 'Jogos' },
  { id: 'ferramentas', label: 'Ferramentas' },
  { id: 'outros', label: 'Outros' },
] as const;

const categoryOf = (id: unknown) => APP_CATEGORIES.find((category) => category.id === id) ?? APP_CATEGORIES[4];

export const appCategory = (id: unknown) => categoryOf(id).id;

export const appCategoryLabel = (id: unknown): string => categoryOf(id).label;

export const appCategoriesIn = (apps: readonly AppEntry[]) =>
  APP_CATEGORIES.filter(({ id }) => apps.some((app) => appCategory(app.category) === id));

export const APP_VIEW_LABEL = { panel: 'Painel ao lado do chat', modal: 'Janela própria' };
export const APP_REACH_LABEL = { user: 'Para pessoas', room: 'Para canais' };
export const APP_SCOPE_LABEL = { user: 'Só para mim', channel: 'Um canal', public: 'Marketplace (todo mundo)' };
export const APP_STATUS_LABEL = { pending: 'Aguardando a equipe', approved: 'Aprovado', rejected: 'Recusado' };

/** The state of a webhook call to an app's server. */
export const DELIVERY_STATUS_LABEL = {
  pendente: 'Tentando de novo',
  entregue: 'Entregue',
  falhou: 'Falhou',
  recusada: 'Recusada',
  aceita: 'Aceita',
};

/** Webhook events that the system itself sends to an app's server. */
export const SYSTEM_HOOK_EVENTS = {
  'comando.usado': 'alguém usou um comando do app num canal',
  'botao.clicado': 'alguém clicou num botão de cartão do app',
  'teste.ping': 'teste mandado por quem criou o app',
};

export const appView = ({ view }: AppEntry): 'panel' | 'modal' => oneOf(['modal'], view, 'panel');

export const appMatches = ({ name, description = '' }: AppEntry, query: string): boolean =>
  fold(`${name} ${description}`).includes(fold(query.trim()));
