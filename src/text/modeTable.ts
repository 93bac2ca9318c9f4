/** One mode of a channel: a role that people hold, a list of masks or nicks, or a switch of the whole channel. */
export interface ChannelModeDef {
  /**
   * Case matters: `c` refuses colours while `C` demands a camera. The letter is also the key of
   * `BY_LETTER`, so two modes with the same letter would leave only the later one to be found.
   */
  letter: string;
  /**
   * Decides how `parseModes` hands out arguments. A `prefix` or `list` letter takes the next one
   * under either sign, and only a `prefix` is refused without it; a `flag` takes one just for +k,
   * +l and +W. `mergeModeChanges` also compares flags by letter alone, the other kinds by letter
   * and argument.
   */
  kind: 'prefix' | 'list' | 'flag';
  /** On roles only: the sign before the nick, and the Matrix power level. */
  symbol?: string;
  /**
   * `applyPowerModes` takes a change for a role when this is set, and writes the number as the
   * person's level.
   */
  power?: number;
  /**
   * Put as it is into Portuguese sentences such as "deu operador (+o) para gato" or "ligou o modo
   * moderado (+m)", so it has to read well in the middle of one.
   */
  name: string;
  description: string;
  /** Where the mode lives on the server. */
  matrix: string;
  /**
   * When false, `parseModes` refuses the letter under either sign and names the mode in its
   * answer.
   */
  supported: boolean;
}

/** One mode of a person. */
export interface UserModeDef {
  /**
   * These letters are apart from the channel's: `m` takes away a person's microphone here but
   * moderates a channel there. `modeDef` knows only the channel's meaning.
   */
  letter: string;
  name: string;
  description: string;
  /** Who sets it: the person, a global operator or the system. */
  who: 'self' | 'oper' | 'system';
}

/** One step of "/mode +o-v gato lontra". */
export interface ModeChange {
  /**
   * Each change carries its own sign, though a typed sign holds for all letters up to the next
   * one. That lets changes be filtered, merged and regrouped without losing their direction.
   */
  sign: '+' | '-';
  /** A letter of the channel's modes. */
  mode: string;
  /** A nick, user id, mask, password or number, as the mode asks. */
  arg?: string;
}

/**
 * All texts are plain strings, so the compiler does not notice two of them swapped; keep the order
 * letter, name, description, matrix. `symbol` and `power` stay unset, which keeps lists and flags
 * out of the role branch of `applyPowerModes`.
 */
const mode = (
  kind: ChannelModeDef['kind'],
  letter: string,
  name: string,
  description: string,
  matrix: string,
): ChannelModeDef => ({ letter, kind, name, description, matrix, supported: true });

/**
 * The four texts go on to `mode` in its own order. So '%', 25, 'h' and the rest become a
 * definition with letter `h`, kind `prefix`, symbol `%` and power 25.
 */
const role = (symbol: string, power: number, ...texts: [string, string, string, string]): ChannelModeDef => ({
  ...mode('prefix', ...texts),
  symbol,
  power,
});

/** In the order of the help; the roles come first, the highest on top. */
export const CHANNEL_MODES: readonly ChannelModeDef[] = [
  role(
    '~',
    150,
    'q',
    'Founder',
    'Fundador do canal (o dono original); não pode ser tirado por ninguém.',
    'criador da sala (m.room.create, salas v12) ou nível 150',
  ),
  role('&', 100, 'a', 'admin', 'Administra o canal e a equipe.', 'power_levels.users = 100'),
  role('@', 50, 'o', 'operador', 'Modera: tira, bloqueia, silencia, muda tópico e modos.', 'power_levels.users = 50'),
  role('%', 25, 'h', 'meio-operador', 'Ajuda a moderar, abaixo do operador.', 'power_levels.users = 25'),
  role('+', 10, 'v', 'voz', 'Pode falar mesmo com o canal moderado (+m).', 'power_levels.users = 10'),
  mode(
    'list',
    'b',
    'bloqueado',
    'A pessoa (ou quem bate com a máscara, ex.: *bot*) não entra até ser liberada.',
    'membership = ban; máscara em net.brevantis.modes.bans (módulo do servidor)',
  ),
  mode(
    'list',
    'e',
    'exceção de bloqueio',
    'Entra mesmo batendo numa máscara de bloqueado.',
    'net.brevantis.modes.excepts (módulo do servidor)',
  ),
  mode(
    'list',
    'I',
    'exceção de convite',
    'Entra sem convite num canal +i.',
    'net.brevantis.modes.invex (módulo do servidor)',
  ),
  mode(
    'flag',
    'c',
    'sem cores',
    'Recusa mensagens com cores do mIRC.',
    'net.brevantis.modes.no_colors (módulo do servidor)',
  ),
  mode(
    'flag',
    'M',
    'sem mensagens de voz',
    'Ninguém manda áudio no canal (operadores podem).',
    'net.brevantis.modes.no_voice_msgs (módulo do servidor)',
  ),
  mode(
    'flag',
    'C',
    'câmera obrigatória',
    'Sem chamada só de áudio: quem entra na chamada liga a câmera.',
    'net.brevantis.modes.video_only (app; o servidor de mídia não força câmera)',
  ),
  mode(
    'flag',
    'V',
    'vídeo',
    'Ligado por padrão. -V deixa as chamadas só de áudio (ninguém liga a câmera).',
    'net.brevantis.modes.no_video quando -V (token do LiveKit sem câmera)',
  ),
  mode(
    'flag',
    'W',
    'modo lento',
    'Cada pessoa espera N segundos entre mensagens: /mode +W 10. Meio-operador (%) para cima não espera.',
    'net.brevantis.modes.slow (módulo do servidor)',
  ),
  mode(
    'flag',
    'N',
    'sem chamadas',
    'Ninguém faz chamada de áudio ou vídeo no canal, nem sessões de voz.',
    'net.brevantis.modes.no_calls (API de produto recusa o token)',
  ),
  mode(
    'flag',
    'i',
    'só convite',
    'Só entra quem for convidado ou bater com +I.',
    'net.brevantis.modes.invite_only (módulo do servidor) ou join_rules = invite',
  ),
  mode(
    'flag',
    'k',
    'senha',
    'Pede senha para entrar: /join #canal senha.',
    'net.brevantis.modes.key = sha256(sala + senha) (módulo do servidor)',
  ),
  mode(
    'flag',
    'l',
    'limite',
    'Número máximo de pessoas: /mode +l 50.',
    'net.brevantis.modes.limit (módulo do servidor)',
  ),
  mode('flag', 'm', 'moderado', 'Só quem tem voz (+v) ou cargo fala.', 'events_default = 10'),
  mode('flag', 'n', 'sem mensagens de fora', 'Só quem está no canal manda mensagem.', 'sempre ligado no Matrix'),
  mode('flag', 's', 'secreto', 'Não aparece em Descobrir nem no /list.', 'visibilidade do diretório = private'),
  mode('flag', 't', 'tópico protegido', 'Só operador (+o) ou acima muda o tópico.', 'events[m.room.topic] = 50'),
];

/**
 * Not part of `BY_LETTER`, so `parseModes` refuses "+R" as unknown and reads "+m" as the channel's
 * mode.
 */
export const USER_MODES: readonly UserModeDef[] = [
  { letter: 'i', who: 'self', name: 'invisível', description: 'Aparece offline para os outros.' },
  {
    letter: 'R',
    who: 'self',
    name: 'só conhecidos',
    description: 'Só recebe conversa direta de quem está em algum canal com você (o servidor garante).',
  },
  {
    letter: 'x',
    who: 'self',
    name: 'host oculto',
    description: 'No /whois aparece o vhost (ou "oculto") no lugar do servidor.',
  },
  {
    letter: 'H',
    who: 'oper',
    name: 'invisível total',
    description:
      'Não aparece para ninguém: nem na lista de pessoas, nem nas entradas e saídas, nem no /whois. Só o operador global aplica.',
  },
  { letter: 'B', who: 'oper', name: 'bot', description: 'Conta de bot ou agente.' },
  {
    letter: 'm',
    who: 'oper',
    name: 'sem microfone',
    description: 'Restrição: entra nas chamadas sem poder falar (o servidor de mídia não deixa publicar áudio).',
  },
  { letter: 'c', who: 'oper', name: 'sem câmera', description: 'Restrição: não liga a câmera nas chamadas.' },
  {
    letter: 'v',
    who: 'oper',
    name: 'sem mensagens de voz',
    description: 'Restrição: não envia áudio em nenhuma conversa.',
  },
  {
    letter: 'n',
    who: 'oper',
    name: 'sem chamadas',
    description: 'Restrição: não entra em chamadas de áudio nem de vídeo.',
  },
  { letter: 'r', who: 'system', name: 'registrado', description: 'Tem conta na rede (toda pessoa com login).' },
  { letter: 'o', who: 'system', name: 'operador global', description: 'Cuida da rede inteira.' },
  { letter: 'S', who: 'system', name: 'serviço', description: 'ChanServ, NickServ, BotServ ou OperServ.' },
];

/**
 * Filled once when the module loads. Letters are looked up exactly as typed, without folding case.
 */
const BY_LETTER = new Map(CHANNEL_MODES.map((def) => [def.letter, def]));

/**
 * Gives undefined for an unknown letter, and callers rely on that: `parseModes` turns it into a
 * refusal, and `describeMode` shows the bare letter in place of a name.
 */
export const modeDef = (letter: string): ChannelModeDef | undefined => BY_LETTER.get(letter);

/**
 * Filtering keeps the table's order, which `prefixMode` needs: it takes the first role whose power
 * is not above the level. For 60 it passes over 150 and 100 and stops at 50, giving `o`. Were
 * voice listed first, every level from 10 up would come out as `v`.
 */
const ROLES = CHANNEL_MODES.filter((def) => def.kind === 'prefix');

/** The letter of the role that a power level gives; empty below voice. */
export const prefixMode = (level: number): string => ROLES.find((def) => def.power! <= level)?.letter ?? '';

/** The sign before the nick of somebody with this power level. */
export const roleSymbol = (level: number): string => modeDef(prefixMode(level))?.symbol ?? '';
