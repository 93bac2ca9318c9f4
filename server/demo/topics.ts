/*
 * Sample content for a demo forum about cooking, written in Portuguese: the categories, and topics
 * with their replies. It is data without logic, so whatever loads it must turn the hours into
 * times and take the reply strings apart. A topic refers to its category by id and to people by
 * nick. The hours fall from 47 to 3 down the list, which is what keeps the oldest topic first; a
 * new topic belongs where its hours fit.
 */
import type { Picture } from './pictures';

/**
 * Topics repeat these ids in their category field. Both sides are plain strings to the compiler,
 * so after renaming an id here the topics that use it must be changed by hand.
 */
export const CATEGORIES = [
  { id: 'duvidas', name: 'Dúvidas' },
  { id: 'receitas', name: 'Receitas' },
  { id: 'dicas', name: 'Dicas' },
];

interface DemoTopic {
  /**
   * A bare nick, in the same form that starts a reply. In 'marina^: funcionou!' the author of the
   * topic answers duda, whose reply stands just above.
   */
  by: string;
  /** How many hours ago. */
  hours: number;
  /**
   * The id of one of CATEGORIES, not its name: 'duvidas', without the accent. The welcome topic
   * has none, so readers must cope with undefined.
   */
  category?: string;
  title: string;
  /**
   * Markdown with \n for line breaks; the samples use headings, lists, quotes, emphasis and a code
   * block.
   */
  body: string;
  /**
   * Checked against the Picture type, so a misspelt name does not compile. The type import leaves
   * nothing behind at run time.
   */
  picture?: Picture;
  /** After the nick, "^" answers the reply above and "!" marks the solution. */
  replies?: string[];
}

/** The forum of the channel about cooking, the oldest topic first. */
export const TOPICS: DemoTopic[] = [
  {
    by: 'luiza',
    hours: 47,
    title: 'Como usar este fórum',
    body: '## Bem-vindos à cozinha\n- **Dúvidas**: conte o que fez e o que saiu\n- **Receitas**: ingredientes em lista, por favor\n- **Dicas**: o que você queria ter sabido antes\n\n> Achou a resposta? Marque como solução.',
  },
  {
    by: 'marina',
    hours: 44,
    category: 'duvidas',
    title: 'Meu pão de queijo murcha quando esfria',
    body: 'Sai lindo do forno e **cinco minutos depois** vira panqueca. Uso polvilho azedo e forno a 180 °C.',
    replies: [
      'caio: o meu também! achei que era pessoal',
      'duda!: Forno mais quente no começo:\n1. 220 °C por 10 minutos\n2. 180 °C até dourar\n3. _não abra a porta_',
      'marina^: funcionou! ficaram redondinhos',
    ],
  },
  {
    by: 'yara',
    hours: 41,
    category: 'receitas',
    title: 'Moqueca de banana-da-terra',
    body: '- 3 bananas maduras\n- 1 pimentão, 2 tomates, 1 cebola\n- 200 ml de leite de coco\n\nCamadas na panela, fogo baixo, 20 minutos.',
    replies: ['pedro: dá pra fazer sem coentro?', 'camila^: dá, mas aí é só banana cozida'],
  },
  {
    by: 'pedro',
    hours: 38,
    category: 'duvidas',
    title: 'Dá pra congelar feijão já temperado?',
    body: 'Faço uma panela no domingo e queria que durasse a semana.',
    replies: ['luiza!: Dá, por até três meses. Deixe esfriar e congele em porções pequenas.'],
  },
  {
    by: 'camila',
    hours: 35,
    category: 'dicas',
    title: 'Gengibre se descasca com colher',
    body: 'A borda da colher tira só a casca e entra em todos os cantinhos.',
    replies: ['yara: trinta anos desperdiçando gengibre'],
  },
  {
    by: 'caio',
    hours: 32,
    category: 'duvidas',
    title: 'Panela de ferro enferrujou: tem salvação?',
    body: 'Era da minha vó. Deixei de molho uma noite e me arrependo.',
  },
  {
    by: 'duda',
    hours: 27,
    category: 'receitas',
    title: 'Rosca de canela, a do café de sábado',
    body: '**Massa**: 500 g de farinha, 250 ml de leite morno, 1 ovo, 50 g de manteiga, 10 g de fermento.\n\nSove por _dez_ minutos. Não nove.',
    picture: 'canela',
    replies: ['marina: salvei! faço no fim de semana', 'luiza: entra pro caderno da família'],
  },
  {
    by: 'luiza',
    hours: 22,
    category: 'dicas',
    title: 'Medidas: xícara, colher e gramas',
    body: '```\n1 xícara de farinha  120 g\n1 xícara de açúcar   180 g\n1 colher de sopa      15 ml\n```',
  },
  {
    by: 'marina',
    hours: 19,
    category: 'duvidas',
    title: 'O que faço com seis claras que sobraram?',
    body: 'O quindim levou todas as gemas.',
    replies: ['camila: suspiro! ou pudim de claras', 'duda: e elas congelam bem, viu'],
  },
  {
    by: 'camila',
    hours: 9,
    category: 'receitas',
    title: 'Bolo de rolo sem rachar',
    body: 'O segredo é enrolar **quente**, sobre um pano úmido com açúcar.',
    picture: 'rolo',
    replies: ['yara: quantas camadas deu?', 'camila^: seis! o braço ainda dói'],
  },
  {
    by: 'pedro',
    hours: 5,
    category: 'duvidas',
    title: 'Arroz soltinho: lavar ou não lavar?',
    body: 'Em casa estamos divididos.',
  },
  {
    by: 'yara',
    hours: 3,
    category: 'dicas',
    title: 'Cheiro-verde dura duas semanas no pote',
    body: 'Lave, seque bem e guarde entre folhas de papel-toalha.',
    replies: ['caio: testado e aprovado'],
  },
];
