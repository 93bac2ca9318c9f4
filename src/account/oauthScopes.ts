// Dormant: the catalogue of what outside apps may ask for. The screens show the scopes that the server sends.

type OAuthGroup = 'perfil' | 'amigos' | 'canais' | 'lembretes' | 'mensagens';
type OAuthRisk = 'baixo' | 'medio' | 'alto';

/** A permission that an outside app may ask for. */
export interface OAuthScope {
  id: string;
  group: OAuthGroup;
  risk: OAuthRisk;
  title: string;
  text: string;
  sensitive?: true;
}

export const SCOPE_SEND_AS_BOT = 'mensagens.enviar_como_bot';

export const OAUTH_SCOPES: readonly OAuthScope[] = [
  {
    id: 'perfil.basico',
    group: 'perfil',
    risk: 'baixo',
    title: 'Ver seu nome e apelido',
    text: 'Seu endereço (@nome) e o seu apelido. Nunca a sua idade, e-mail ou telefone.',
  },
  {
    id: 'perfil.verificado',
    group: 'perfil',
    risk: 'baixo',
    title: 'Ver se sua conta é verificada',
    text: 'Só o selo: se a conta é verificada ou não.',
  },
  {
    id: 'amigos.contar',
    group: 'amigos',
    risk: 'baixo',
    title: 'Ver quantos amigos você tem',
    text: 'Só o número de amigos, sem dizer quem são.',
  },
  {
    id: 'amigos.ler',
    group: 'amigos',
    risk: 'medio',
    title: 'Ver sua lista de amigos',
    text: 'Quem é seu amigo no Vorla. Não vê pedidos, bloqueios nem conversas.',
  },
  {
    id: 'canais.publicos.ler',
    group: 'canais',
    risk: 'baixo',
    title: 'Ver os canais públicos',
    text: 'A lista de canais que aparece em Descobrir, com a mesma regra de idade da sua conta.',
  },
  {
    id: 'lembretes.ler',
    group: 'lembretes',
    risk: 'baixo',
    title: 'Ver seus lembretes',
    text: 'Os lembretes marcados que ainda não chegaram.',
  },
  {
    id: 'lembretes.criar',
    group: 'lembretes',
    risk: 'medio',
    title: 'Criar lembretes',
    text: 'Marcar lembretes para você. Eles chegam como mensagem do BotServ, com o nome do app.',
    sensitive: true,
  },
  {
    id: 'lembretes.apagar',
    group: 'lembretes',
    risk: 'medio',
    title: 'Apagar os lembretes que o app criou',
    text: 'Só os lembretes que esse app marcou para você; os seus nunca.',
    sensitive: true,
  },
  {
    id: SCOPE_SEND_AS_BOT,
    group: 'mensagens',
    risk: 'alto',
    title: 'Mandar mensagens pelo bot do app',
    text: 'O bot do app escreve só nos canais que você escolher aqui, dizendo que foi a seu pedido. O app nunca usa a sua conta para escrever nem lê as conversas.',
    sensitive: true,
  },
];

export const OAUTH_SCOPE_ALIASES: ReadonlyMap<string, string[]> = new Map([
  ['perfil.ler', ['perfil.basico', 'perfil.verificado']],
  ['canais.ler', ['canais.publicos.ler']],
  ['lembretes.escrever', ['lembretes.criar', 'lembretes.apagar']],
]);

export const OAUTH_GROUP_TITLES: Record<OAuthGroup, string> = {
  perfil: 'Perfil',
  amigos: 'Amigos',
  canais: 'Canais',
  lembretes: 'Lembretes',
  mensagens: 'Mensagens',
};

export const OAUTH_RISK_TITLES: Record<OAuthRisk, string> = {
  baixo: 'Risco baixo',
  medio: 'Risco médio',
  alto: 'Risco alto',
};

export const scopesOf = (ids: string[]): OAuthScope[] => OAUTH_SCOPES.filter(({ id }) => ids.includes(id));

/** Resolves the aliases among these ids, and removes duplicates. */
export const expandScopes = (ids: string[]): string[] =>
  scopesOf(ids.flatMap((id) => OAUTH_SCOPE_ALIASES.get(id) ?? id)).map(({ id }) => id);

export const highRiskScopes = (ids: string[]): string[] =>
  scopesOf(ids)
    .filter(({ risk }) => risk === 'alto')
    .map(({ id }) => id);

export const scopesByGroup = (scopes: readonly OAuthScope[] = OAUTH_SCOPES) =>
  [...new Set(scopes.map(({ group }) => group))].map((group) => ({
    group,
    title: OAUTH_GROUP_TITLES[group],
    scopes: scopes.filter((scope) => scope.group === group),
  }));
