/*
 * Writes the demo's feed straight into the product's store. Small helpers, all built on post, turn
 * hours ago and a nick into a stored publication; replies and votes then work on the post they are
 * given. Accounts, channels and uploaded pictures must already exist, as posts look them up by
 * name. Several posts are kept in variables because later reposts, replies or saves point to them.
 */
import { HOUR, MINUTE } from '../../src/base/calendar';
import type { Json } from '../../src/base/json';
import type { PostAudience, StoryOverlay } from '../../src/social/posts';
import { STORY_BACKGROUNDS } from '../../src/social/stories';
import { channelNamed } from '../product/channels/channelRooms';
import { readContent } from '../product/posts/content';
import { addPost, type Content, closeFriendsOf, type Post } from '../product/posts/store';
import { DEMO_FILES } from './pictures';
import type { Demo } from './rooms';

const VERIFIED = ['duda', 'nina'];

/**
 * The id equals the type, so a story can hold one sticker of each type without a clash. Values in
 * more win over the defaults, such as rot: -6 over 0.
 */
const sticker = (type: StoryOverlay['type'], y: number, text: string, more?: Partial<StoryOverlay>) => ({
  ...{ id: type, type, x: 0.5, y, rot: 0, scale: 1, text },
  ...more,
});

/** Two days of the feed: publications of every form, stories, notes and lives. */
export function demoPosts({ product, people, pictures }: Demo): void {
  const now = product.clock.now();
  const id = (nick: string) => product.userId(nick);
  // Likes and votes come from this list, in the order of the people map. The two accounts a
  // newcomer signs in with are left out, so their likes and votes stay unused.
  const crowd = [...people.keys()].filter((nick) => !['marina', 'rafael', 'bel', 'equipe'].includes(nick)).map(id);
  // The name has to match both an uploaded picture and an entry in DEMO_FILES, which supplies the
  // media type.
  const photo = (name: string) => ({
    media: pictures.get(name),
    media_type: DEMO_FILES.find((file) => file.name === name)?.type,
  });
  const photos = (...names: string[]) => ({ attachments: names.map(photo) });

  /** `by` is a nick, or a nick and a channel: "duda #cafe". */
  function post(hoursAgo: number, by: string, body: string, asked: Json = {}, likes = 0, more: Partial<Content> = {}) {
    const [nick = '', channel] = by.split(' #');
    // Rounded to whole minutes, so fractions of an hour work: 0.4 hours becomes 24 minutes.
    const at = now - Math.round(hoursAgo * 60) * MINUTE;
    // A post in a channel gets a room and no audience from here; any other is public unless asked
    // otherwise.
    const place = channel
      ? { room_id: channelNamed(product, channel).roomId }
      : { audience: (asked.audience ?? 'public') as PostAudience };
    // Read as of the time of publication, not the present.
    const content = readContent({ kind: 'status', body, ...asked }, at);
    // Later spreads win: the place overrides what was read, and more has the last word. That is
    // how a live can be stored as already ended.
    const made = addPost(product, id(nick), { ...content, ...place, ...more }, at);
    // Takes the first people of the crowd, so the likes shown can't exceed its size, whatever
    // number is asked for.
    for (const fan of crowd.slice(0, likes)) made.marks.likes.add(fan);
    return made;
  }
  const replies = ({ id: parent_id, created }: Post, ...lines: [nick: string, body: string][]) => {
    // Spaced four minutes apart after the parent: the first reply at 4 minutes, the second at 8. A
    // reply to a very recent post must still fall in the past; three replies end 12 minutes after
    // it, and the newest post with replies is 24 minutes old.
    for (const [place, [nick, body]] of lines.entries())
      addPost(product, id(nick), { kind: 'status', body, parent_id }, created + (place + 1) * 4 * MINUTE);
  };
  const votes = ({ marks }: Post, ...options: number[]) => {
    // The first option is the vote of the first person in the crowd, and so on, one vote each. The
    // crowd must have at least as many people as there are votes, eight at the most below.
    for (const [place, option] of options.entries()) marks.votes.set(crowd[place]!, option);
  };
  const repost = (hoursAgo: number, by: string, body: string, { id: repost_of }: Post) =>
    post(hoursAgo, by, body, { repost_of }, 0, { repost_of });
  // The background goes into the story as well as the post. For a photo story it is undefined.
  const story = (hoursAgo: number, by: string, body: string, look: Json, ...overlays: object[]) =>
    post(hoursAgo, by, body, { kind: 'story', ...look, story: { overlays, bg: look.bg } });
  const note = (hoursAgo: number, by: string, body: string, activity: string) =>
    post(hoursAgo, by, body, { kind: 'note', note: { activity } });

  for (const nick of VERIFIED) product.account(id(nick)).verified = true;
  for (const nick of ['marina', 'rafael']) {
    for (const followed of ['nina', 'bia']) product.account(id(nick)).following.add(id(followed));
    // Each list belongs to one account, so both directions are set. Duda's own list is the one
    // that matters for her post to close friends further down.
    closeFriendsOf(product.account(id(nick))).add(id('duda'));
    closeFriendsOf(product.account(id('duda'))).add(id(nick));
  }

  post(46, 'tiago #futebol', 'Rodada de domingo: quem vai ver o clássico no bar do Zé? #futebol', {}, 6);
  post(41, 'pedro', 'Dois gols nos acréscimos. Meu coração não tem mais idade para isso #futebol', {}, 9);
  post(33, 'leo', 'Moedor novo, vida nova #café', {}, 3);
  // Goes through the usual reading as a live, then the last argument marks it as over.
  post(30, 'nina', 'Ensaio de ontem: sobrou energia, faltou corda ré', { kind: 'live' }, 7, {
    live: false,
    ended: true,
  });
  const cake = post(
    28,
    'marina',
    'Bolo de rolo da minha avó: doze camadas e nenhuma paciência #receitas',
    photos('rolo'),
    11,
  );
  replies(
    cake,
    ['luiza', 'que capricho! goiabada caseira?'],
    ['marina', 'caseira, claro 😌'],
    ['caio', 'guarda uma fatia'],
  );
  post(26, 'rafael', 'Terminei de ler no ônibus e perdi o ponto. Valeu cada quarteirão a pé #livros', {}, 5);

  post(
    22,
    'yara #livros',
    'Leitura do mês escolhida! Conversamos sobre os cinco primeiros capítulos na quinta #livros',
    {},
    8,
  );
  const trip = post(
    19,
    'bia',
    'Quatro dias, duas mochilas e nenhum sinal de celular #viagens',
    photos('serra', 'praia', 'ipe', 'canela'),
    12,
  );
  replies(trip, ['caio', 'a primeira parece pintura'], ['gabi', 'me passa o roteiro?']);
  post(
    16,
    'vitor #tecnologia',
    'Dica do dia: `git switch -` volta para o ramo anterior. E para ver por onde andou:\n```\ngit reflog -5\n```',
    {},
    7,
  );
  // One number per voter, as an index into the options: two for Comédia, three for Suspense, one
  // each for the other two.
  votes(
    post(
      14,
      'camila #cinema',
      'Qual vai ser a sessão de sábado? #cinema',
      { poll: { options: ['Comédia', 'Suspense', 'Documentário', 'Animação'] } },
      4,
    ),
    1,
    0,
    1,
    3,
    1,
    2,
    0,
  );
  post(12, 'joao', 'Zero a zero com gosto de vitória #futebol', {}, 2);
  post(11.5, 'caio', 'Três segundos de mar para quem está no escritório #viagens', photos('mar'), 5);
  // An empty body makes this a plain repost; the one by rafael below adds words of his own.
  repost(11, 'caio', '', trip);
  const tree = post(9, 'nina', 'O ipê da minha rua resolveu florir todo de uma vez #plantas', photos('ipe'), 10);
  post(8, 'duda', 'Só para os mais chegados: o café de sábado vai ser aqui em casa 🤫', { audience: 'close_friends' });
  post(7, 'gabi', 'Passei de fase depois de 41 tentativas', photos('festa'), 6);
  repost(6, 'rafael', 'Passo por essa rua todo dia e nunca olhei para cima', tree);
  post(
    5,
    'luiza #receitas',
    'Rolinho de canela em 40 minutos. O segredo é o leite morno #receitas #café',
    photos('canela', 'rolo'),
    9,
  );
  post(4, 'caio', 'Alguém tem uma furadeira para emprestar? Pago em pão de queijo', { audience: 'friends' });
  // Rounds down to the full hour and adds 26, so the live begins on the hour, more than 25 and at
  // most 26 hours from now. At 14:20 that gives 16:00 the next day. The countdown sticker below
  // uses the same value.
  const starts = now - (now % HOUR) + 26 * HOUR;
  post(
    3,
    'nina #musica',
    'Voz e violão: vocês escolhem o repertório',
    { kind: 'live', starts, live_opts: { cover: pictures.get('praia') } },
    5,
  );
  // Five votes for Coado, two for Espresso, one for Prensa francesa.
  votes(
    post(
      2.5,
      'duda #cafe',
      'Pergunta séria para começar o dia #café',
      { poll: { options: ['Coado', 'Espresso', 'Prensa francesa'] } },
      6,
    ),
    0,
    0,
    1,
    0,
    2,
    1,
    0,
    0,
  );
  post(1.5, 'leo', 'Terceira xícara. Agora sim, bom dia #café', {}, 4);
  const sunset = post(0.4, 'duda', 'Fim de tarde sem filtro e sem pressa #viagens', photos('praia'), 8);
  replies(sunset, ['bia', 'que cor é essa 😍'], ['leo', 'da próxima vez me leva'], ['yara', 'virou meu fundo de tela']);
  // Saved a minute apart, which gives them a definite order: the trip most recently, then the
  // tree, then the sunset.
  for (const [place, { marks }] of [trip, tree, sunset].entries()) marks.saves.set(id('marina'), now - place * MINUTE);

  // Taken by position, so reordering the backgrounds changes how these stories look.
  const [night, sunrise, forest] = STORY_BACKGROUNDS;
  story(
    6,
    'duda',
    'Bom dia daqui de cima',
    photo('serra'),
    sticker('hashtag', 0.24, 'viagens', { tag: 'viagens', rot: -6 }),
    sticker('slider', 0.66, 'Que tal a vista?', { emoji: '😍' }),
  );
  story(
    2,
    'duda',
    '',
    { bg: sunrise },
    sticker('question', 0.4, 'Que bolo eu faço no sábado?'),
    sticker('mention', 0.66, 'marina', { user: id('marina') }),
  );
  // The poll sticker carries its question and options in one text, one per line.
  story(
    4,
    'caio',
    '',
    { bg: forest },
    sticker('poll', 0.35, 'Praia ou serra?\nPraia\nSerra'),
    sticker('gif', 0.58, 'festa', { media: pictures.get('festa'), w: 160, h: 120 }),
  );
  story(
    3,
    'nina #musica',
    '',
    { bg: night },
    sticker('countdown', 0.4, 'Voz e violão', { at: starts }),
    sticker('music', 0.6, 'Samba da esquina · Nina'),
  );
  const mine = story(
    5,
    'marina',
    '',
    photo('canela'),
    sticker('question', 0.25, 'O que eu asso amanhã?'),
    sticker('slider', 0.7, 'Deu fome?', { emoji: '🔥' }),
  );
  // The overlay is named by its sticker's id, which is its type, so this must stay "question" to
  // belong to the sticker above.
  mine.marks.answers.push({ overlay: 'question', user: id('duda'), text: 'pão de mel, por favor' });
  mine.marks.slider.set(id('duda'), 100).set(id('caio'), 75);

  note(1, 'duda', 'passando um café', 'comendo');
  note(2, 'caio', 'só mais uma fase', 'jogando');
  note(3, 'nina', 'o disco novo, de novo', 'ouvindo');
}
