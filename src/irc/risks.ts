/*
 * Sorts a chat message into kinds of risk by matching its text against fixed Portuguese phrase
 * patterns. Each message is first reduced to one plain spelling, without accents, capitals or chat
 * shorthand, and then tested against the pattern groups, which yield the labels. The patterns are
 * built once, when the module loads, and keep no state between calls. For example, "N conta pra
 * tua mãe" becomes "nao conta para sua mae" and gives ['segredo'].
 */
import { textoSemCores } from './codec';

/** Normalizes chat spellings: the patterns below are written in the words on the left. */
const PLAIN = new Map(
  Object.entries({
    voce: 'vc vcs ce tu voces',
    nao: 'n num',
    ninguem: 'ngm ng',
    sua: 'tua suas tuas',
    seu: 'teu seus teus',
    para: 'pra pro pros pras p',
    vamos: 'vamo vms bora',
    que: 'q qual',
    esta: 'ta',
    whatsapp: 'whats wpp wats zap zapzap',
    foto: 'ft fotos fts fotinha selfie',
    mensagem: 'msg msgs mensagens',
  }).flatMap(([word, spellings]) => spellings.split(' ').map((spelling) => [spelling, word])),
);

/**
 * The order of the steps matters. Accents go before the word lookup, since "não" would otherwise
 * split into the runs "na" and "o"; lower case comes before it too, because the map and the
 * patterns know only small letters. Whole runs of letters are looked up, so "vc" becomes "voce"
 * but "vcx" stays, and unknown words pass unchanged.
 */
const plainText = (text: string): string =>
  textoSemCores(text)
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[a-z]+/g, (word) => PLAIN.get(word) ?? word);

/** Matches any of the phrases as whole words; a blank matches any white space. */
const anyOf = (...phrases: string[]) => new RegExp(`\\b(?:${phrases.join('|')})(?!\\w)`.replaceAll(' ', '\\s+'));

/** Lookahead that excludes photos of things: "do bolo", but not "do seu corpo". */
const OF_THINGS = '(?! d(?:[aeo]s?|ess[ea]s?|aquel[ea]s?) (?!voce|agora|biquini|(?:seu )?(?:corpo|rosto)))';
/** Lookahead after a verb that excludes watching somebody do something, such as "te ver jogar". */
const DOING = '(?! \\w+(?:r|ndo)(?!\\w))';
/** Lookahead that excludes meeting in a game. */
const IN_GAME = '(?! n[oa] (?:jogo|game|base|lobby|mid|mapa|partida|spawn|server|servidor|sala|call)(?!\\w))';
/**
 * Spliced into larger phrases, so it needs its own group to keep the alternatives together. It has
 * no accents, as "vó" and "vô" both arrive as "vo".
 */
const PARENTS = '(?:mae|pai|pais|familia|irmao?s?|avo|vo|prof\\w*)';

/**
 * New phrases must be in lower case, without accents and in the spellings that plainText leaves:
 * one with the word "pra" could never match, as the text holds "para" by then. A message can get
 * several labels: 11987654321 fits the phone pattern of contato (11, 9, 8765, 4321) and also the
 * eleven digits of dados. None of the patterns has the g flag, with which test() would carry its
 * position from one message to the next.
 */
const RISKS = Object.entries({
  contato: [
    anyOf(
      'whatsapp(?! up)',
      'telegram',
      'discord',
      'snap(?:chat)?',
      'insta(?:gram)?',
      'facebook',
      'tiktok',
      'kik',
      'skype',
      '(?:seu (?:numero|contato|telefone|tel|fone)|tem tel)(?! d)',
      '(?:conversar|falar) (?:em|por) outro (?:lugar|app)',
    ),
    anyOf('(?:chama|vem|vamos)(?: no| na| in| para o)? (?:pv|pvt|privado|particular|direct|inbox|dm)'),
    // A phone number with an area code, or a mobile number without.
    /(?<!\d)(?:55\s*)?(?:\(?\d{2}\)?[\s.-]*9?|9)[\s.-]?\d{4}[\s.-]?\d{4}(?!\d)/,
  ],
  encontro: [
    anyOf(
      `(?:vamos|quer\\w*|pod\\w+|marcar? de) (?:a gente )?(?:nos|se) (?:ver?|encontrar|conhecer)${IN_GAME}`,
      'a gente vai se (?:ver|encontrar|conhecer)',
      'marcar um encontro',
      'vamos sair(?! d(?:[aeo]s?|aqui|ali|ess[ea]|isso)(?!\\w))',
      'vamos encontrar(?! (?:[ao]s?|uma?|quem) )',
      `(?:me encontr[ae]|te encontr\\w+)${IN_GAME}`,
      '(?:te (?:busc|peg|esper)\\w+|me esper\\w+) (?:de|em|n[ao])(?: (?:saida|porta|frente) d[ae])? (?:escola|colegio|casa|carro|moto|rua|esquina|praca|shopping|metro|ponto|saida)',
      '(?:ir|vou|vo|passo|passar|chego)(?: ai)? (?:em|na) sua casa',
      `(?:quer\\w+|posso|vou) te (?:ver|conhecer|buscar)${DOING}`,
      `(?:quer\\w+ ver voce|voce pode me ver|vem me ver)${DOING}`,
      '(?:conhecer|encontrar|ver)(?: \\w+)? pessoalmente',
      'encontro pessoal',
      'vem (?:aqui em|la em|na minha|para minha) casa',
      'onde (?:e que )?voce (?:mora|estuda)s?',
      '(?:mora|estuda)s? (?:a?onde|em que)',
      'que (?:e )?(?:[ao] )?(?:sua|seu) (?:escola|colegio|bairro|rua)',
      'que (?:escola|colegio|bairro|rua) (?:que )?voce',
      'voce sai d[ao] (?:escola|colegio|aula)',
      '(?:sua|manda(?: a)?) localizacao',
      'voce (?:esta )?sozinh[ao]',
      '(?:esta sozinh[ao] ai|sozinh[ao] em casa|esta so em casa)',
      `(?:sua|seu) ${PARENTS} (?:esta|tao|estao|saiu|sairam)`,
    ),
    anyOf(
      `(?:manda|mande|envia|tira)(?: (?:uma?|mais|sua|a sua))* (?:foto|nudes?)${OF_THINGS}`,
      'foto (?:sua|pelad\\w+|sem roupa)',
      'nudes',
      'video (?:seu|de voce)',
      '(?:liga|abre) (?:[ao] |sua )?(?:cam|webcam|camera|video)(?! ?game)',
      'tira (?:a|sua) (?:roupa|blusa|camisa|calca|calcinha)(?! d)',
      '(?:mostra (?:[ao] )?seu corpo|sua (?:calcinha|cueca))',
    ),
  ],
  segredo: [
    anyOf(
      `nao (?:cont[ae]|fal[ae]|diz|diga|mostr[ae])(?: \\w+){0,2} (?:para|aos?|a)(?: (?:[ao]s?|sua|seu))* (?:ninguem|${PARENTS})`,
      `(?:ninguem|(?:sua|seu) ${PARENTS})(?: nao)? (?:pode|vai|precisa)m? (?:saber|descobrir)(?! \\w+r(?!\\w))`,
      `sem (?:sua|seu) ${PARENTS} saber(?:em)?`,
      'nao fal[ae] com(?: (?:[ao]|sua|seu))* (?:mae|pais?)',
      '(?:e|nosso|e nosso|guarda) segredo',
      'nosso segredinho',
      'segredo nosso',
      '(?:fica|so) entre (?:nos|a gente)',
      'apaga tudo(?! (?:que|d[aeo]|n[ao])(?!\\w))',
      '(?:apaga|deleta|exclui)(?: (?:[ao]s?|ess[ea]s?|nossas?|tod[ao]s?))* (?:conversas?|mensagem|chat|historico)',
    ),
  ],
  link: [anyOf('https?://\\S+', 'www\\.\\S+', '[\\w-]+\\.(?:com|net|org|br|me|gg|ly|io|app|link|xyz)(?:\\.br)?/\\S+')],
  dados: [
    anyOf(
      'cpf',
      'senha',
      'endereco',
      'cartao(?! (?:amarelo|vermelho|postal|de memoria))',
      'cvv',
      '\\d{3}\\.?\\d{3}\\.?\\d{3}-?\\d{2}',
    ),
  ],
});

/** The kinds of risk in a text, which a guardian should look at. */
export function riscoMensagem(text: string): string[] {
  const plain = plainText(text);
  // A label is given once, however many of its patterns match, and the labels come in the order of
  // RISKS. Without a match the result is an empty array.
  return RISKS.flatMap(([label, patterns]) => (patterns.some((pattern) => pattern.test(plain)) ? [label] : []));
}
