/*
 * Lists the pages of a channel's settings as plain data: the id, the icon and the texts for the
 * list and for the top of each page. The order of the array is the order on the screen, so moving
 * an entry moves its line. The type of the ids is derived from the same array, which makes it the
 * one place where a page is added, renamed or removed.
 */
import type { IconName } from '../ui/iconPaths';

/**
 * Used to check the entries without becoming their type: `satisfies` reports a missing field or an
 * unknown icon, while `as const` keeps each id as its literal.
 */
export interface ConfigSection {
  /**
   * Has to differ from the other ids, since it alone tells the pages apart. It is a plain string
   * here; the narrow type comes from the array.
   */
  id: string;
  /**
   * The name a person reads. Unlike the id, it can be reworded without touching the code that
   * refers to the page.
   */
  label: string;
  /**
   * Not unique: "link" serves `widget`, `integracoes` and `rede`, and "users" serves both `social`
   * and `pedidos`. An icon therefore cannot identify a page.
   */
  icon: IconName;
  /** Under the label, in the list. */
  short: string;
  /** At the top of its page. */
  text: string;
}

/** The pages of a channel's settings, in the order of their list. */
export const CONFIG_SECTIONS = [
  {
    id: 'geral',
    label: 'Geral',
    icon: 'info',
    short: 'Foto, capa, tópico, idade, fuso e língua',
    text: 'Foto, capa, tópico, fuso horário, língua e idade mínima.',
  },
  {
    id: 'cargos',
    label: 'Cargos',
    icon: 'star',
    short: 'Quem tem cargo e cargo automático',
    text: 'Quem tem cargo no canal. O cargo fica guardado: a pessoa já entra com ele, mesmo que ainda não esteja aqui.',
  },
  {
    id: 'modos',
    label: 'Modos',
    icon: 'sliders',
    short: '+m +t +i +c +s, senha, limite, modo lento',
    text: 'Os modos do canal, como no IRC. Valem no servidor, para qualquer aplicativo.',
  },
  {
    id: 'regras',
    label: 'Regras',
    icon: 'check',
    short: 'O que todo mundo aceita antes de falar',
    text: 'Quem não tem cargo marca cada regra e aceita antes de conversar. Mudou as regras, todo mundo aceita de novo.',
  },
  {
    id: 'midia',
    label: 'Áudio e vídeo',
    icon: 'mic',
    short: 'Chamadas e mensagens de voz',
    text: 'Chamadas e mensagens de voz no canal. Valem no servidor.',
  },
  {
    id: 'forum',
    label: 'Fórum',
    icon: 'forum',
    short: 'Ligar, quem abre tópico, categorias',
    text: 'Tópicos que guardam as respostas, fora do chat.',
  },
  {
    id: 'eventos',
    label: 'Eventos',
    icon: 'calendar',
    short: 'Ligar e quem marca evento',
    text: 'A agenda do canal: lives, encontros, maratonas.',
  },
  {
    id: 'voz',
    label: 'Sessões de voz',
    icon: 'headphones',
    short: 'Ligar e quem começa sessão',
    text: 'Salas de voz com nome dentro do canal, abertas enquanto tem alguém.',
  },
  {
    id: 'social',
    label: 'Seguidores e publicações',
    icon: 'users',
    short: 'Quem entra, segue, vê e publica',
    text: 'Quem entra, quem segue e quem vê o status, os stories e as lives do canal. O que a tela do canal mostra.',
  },
  {
    id: 'pedidos',
    label: 'Pedidos de entrada',
    icon: 'users',
    short: 'Quem pediu para entrar: aprovar ou recusar',
    text: 'Quem pediu para entrar neste canal só com convite. Aprovar manda o convite e avisa a pessoa; recusar avisa que não por agora.',
  },
  {
    id: 'widget',
    label: 'Widget para sites',
    icon: 'link',
    short: 'Mostrar o canal em sites, só leitura',
    text: 'Mostra a conversa do canal no seu site, só para leitura. Só vale para canal aberto, e só nos sites que você autorizar.',
  },
  {
    id: 'apps',
    label: 'Apps',
    icon: 'grid',
    short: 'Apps do marketplace neste canal',
    text: 'Apps do marketplace ativos neste canal: os comandos (/lembrete) e as ações nas mensagens deles passam a valer aqui.',
  },
  {
    id: 'agentes',
    label: 'Agentes',
    icon: 'sparkles',
    short: 'Agentes de IA com a chave de vocês',
    text: 'Agentes de IA no canal: moderam, ajudam e conversam, com a chave de API de vocês. Agem só dentro deste canal, no máximo com o cargo de operador.',
  },
  {
    id: 'integracoes',
    label: 'Integrações',
    icon: 'link',
    short: 'Webhooks que publicam aqui',
    text: 'Webhooks: uma URL que publica mensagens neste canal, vinda de outro sistema (deploy, loja, formulário…).',
  },
  {
    id: 'listas',
    label: 'Bloqueados e exceções',
    icon: 'block',
    short: 'Listas +b, +e e +I',
    text: 'Quem não entra, quem entra mesmo assim e quem entra sem convite.',
  },
  {
    id: 'rede',
    label: 'Rede parceira',
    icon: 'link',
    short: 'Ligar a um canal de rede parceira',
    text: 'Ligue este canal a um canal de rede parceira: pessoas do Vorla e de lá conversam juntas. O canal, o tópico e as informações continuam sendo do Vorla.',
  },
  {
    id: 'registro',
    label: 'Registro',
    icon: 'shield',
    short: 'Founder do canal e se ele fica guardado',
    text: 'Canal registrado tem Founder e não some quando todos saem.',
  },
] as const satisfies readonly ConfigSection[];

/**
 * The union of the ids above: 'geral' | 'cargos' | 'modos' and so on. Adding an entry widens it,
 * and removing one makes typed code that still names that id fail to compile. Annotating the array
 * as `ConfigSection[]` would turn this into `string`, and a misspelt id would no longer be
 * noticed.
 */
export type SectionId = (typeof CONFIG_SECTIONS)[number]['id'];
