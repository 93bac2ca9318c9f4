/*
 * Holds, for each named screen of the app, the way a browser walks to it, and walks that way. A
 * way is a flat list of steps: a string is pressed as a control on the page, a function drives the
 * page itself. Small builders put shared beginnings, such as signing in or opening a channel, in
 * front of the steps given to them, and the exported tables are put together from these. The walk
 * runs the steps strictly in turn. It waits for a finished screen only after the last one, so a
 * way that depends on something earlier has to wait for it itself.
 */
import { expect, type Locator, type Page } from '@playwright/test';
import { PICTURES, type Picture, paint } from '../server/demo/pictures';
import { escaped } from '../src/base/strings';
import { expectAccessible } from './accessible';
import { beRung } from './calls';
import { attach, choose } from './photos';
import { create, holdStoryTime, setCameraPermission } from './publishing';
import * as scenes from './scenes';

/** What is pressed, by the beginning of its name, or what the keyboard does. */
type Step = string | ((page: Page) => Promise<void>);
/**
 * Read-only because one array serves many ways: `signUp` and `tagged` are spread into several
 * screens, and changing one in place would change them all.
 */
export type Steps = readonly Step[];
export type Screens = Record<string, Steps>;

/**
 * Types into whatever has the focus and looks for no field. The step before it has to press the
 * field, or open something that takes the focus by itself, as 'Novo tema' does before the theme's
 * name is written.
 */
const write = (text: string) => (page: Page) => page.keyboard.type(text);

const enter: Step = (page) => page.keyboard.press('Enter');

/** Waits for a dialog: one that a menu leads to opens a moment after the menu has closed. */
const opens = (name: string) => (page: Page) => page.getByRole('dialog', { name }).waitFor();

/**
 * The text may be part of what an element says, and upper or lower case makes no difference. It
 * has to fit a single element, though: with two matches Playwright throws instead of waiting.
 * Where a text can stand more than once, `passing` takes the first.
 */
const shows = (text: string) => (page: Page) => page.getByText(text).waitFor();

const leave: Step = (page) => page.keyboard.press('Escape');

/**
 * Looks inside the dialog alone, since the plain step 'Voltar' takes the first match on the page,
 * which can be a button of the screen behind. Enter is sent to the focused button, so no pointer
 * has to reach it.
 */
const backInSheet: Step = (page) => page.getByRole('dialog').getByRole('button', { name: 'Voltar' }).press('Enter');

/** Checks a screen that lies on the way, which spares the way to it a second time. */
const checked: Step = async (page) => {
  // The check judges the page as it stands at that moment, so it has to come after the wait, or it
  // could pass a screen that is still loading.
  await finished(page);
  await expectAccessible(page);
};

/** Like `checked`, once the screen shows that text. */
const passing = (text: string): Steps => [(page) => page.getByText(text).first().waitFor(), checked];

/**
 * The nickname is made when the step runs, not when the module loads, so each way that begins with
 * this shared array registers an account of its own. A name fixed at load could already be taken
 * at the second registration of a run. It changes with every millisecond of the clock.
 */
const signUp: Steps = [
  'Criar conta',
  'Apelido',
  (page) => page.keyboard.type(`lia-${Date.now().toString(36)}`),
  'Senha',
  write('segredo de teste'),
  enter,
];

/**
 * Sends the date in one go: `born(1990)` types 01011990 and relies on the form to take all eight
 * digits without another press. Day and month are equal, so their order cannot matter. Since 1
 * January has come on whatever day the tests run, the current year minus 15 gives somebody of
 * exactly 15, and minus 10 somebody of 10. The way stops with the date filled in; screens beyond
 * it add `enter`.
 */
const born = (year: number): Steps => [
  ...signUp,
  'Continuar',
  'Pular',
  'Pular',
  'Dia do nascimento',
  write(`0101${year}`),
];

/**
 * The name is matched at its beginning, and the first match in page order wins. 'Privacidade' also
 * fits 'Privacidade das publicações' and 'Privacidade e termos', so it reaches its own entry only
 * while that one stands above the other two.
 */
const settings = (name: string): Steps => ['Você', 'Menu', 'Configurações', name];

/**
 * Goes backwards from the composer, where the newest card is near: forwards, the focus would pass the whole
 * conversation.
 */
const upToTheCard: Step = async (page) => {
  await page.getByRole('button', { name: 'Vou', exact: true }).last().waitFor();
  // The count depends on how many focusable controls lie between the composer and the card. A
  // control added or taken away there shifts the place where the focus lands.
  for (let tabs = 0; tabs < 4; tabs += 1) await page.keyboard.press('Shift+Tab');
};

const inInbox = (...more: Steps): Steps => ['Início', 'Caixa de entrada', shows('Boas-vindas ao Vorla'), ...more];

const inCooking = (...more: Steps): Steps => ['Canais', 'canal receitas', ...more];

const inTrips = (...more: Steps): Steps => ['Canais', 'canal viagens', ...more];

/**
 * 'canal pedal' does not reach 'canal pedal-equipe' by mistake, because a hyphen may not follow
 * the text of a string step. `config-requests` opens that second channel and so names it in full.
 */
const inPedal = (...more: Steps): Steps => ['Canais', 'canal pedal', ...more];

/**
 * `room-linked` adds no steps of its own. Without this wait its screen could count as finished
 * before the notice about the link has come.
 */
const inLinked = (...more: Steps): Steps => ['Canais', 'canal rabiscos', shows('Este canal está ligado'), ...more];

/**
 * Ends with 'Conversas', a press that waits until the sign-in has gone through, so a refused
 * password fails here and not in a later screen. `sign-in-refused` needs that refusal and
 * therefore spells its steps out instead of using this.
 */
const signIn = (nick: string, password: string): Steps => [
  'Já tenho conta',
  'Apelido',
  write(nick),
  'Senha',
  write(password),
  enter,
  'Conversas',
];

/**
 * Written to localStorage as they are, so the values have to be strings. The same object drives
 * the removal: a key added here is both set before the steps of `withPartners` and taken away
 * after them.
 */
const PARTNERS_ON = { 'bv.ircext.ligado': '1', 'bv.ircext.aceite': '{"versao":2,"em":1}' };

const partnerCard = (page: Page) => page.getByRole('button', { name: /#anime, canal parceiro/ });

/** With the partner networks on for these steps alone: the next screen is reached from the same browser. */
const withPartners = (...steps: Steps): Steps => [
  async (page) => {
    await page.evaluate((keys) => void Object.assign(localStorage, keys), PARTNERS_ON);
    // The app starts anew with the keys in place. After the steps the keys are removed without
    // another reload, so the screen reached stays as it was drawn with the partner networks on,
    // while the next start of the app finds the keys gone.
    await page.reload();
  },
  'Conversas',
  ...steps,
  (page) => page.evaluate((keys) => keys.forEach((key) => void localStorage.removeItem(key)), Object.keys(PARTNERS_ON)),
];

/**
 * `more` is handed to `withPartners` and so runs before the keys are removed. The message from
 * kaori is awaited first, because steps such as 'Opções de kaori' need something of hers on the
 * screen.
 */
const inAnime = (...more: Steps): Steps =>
  withPartners(
    'Canais',
    'Descobrir',
    (page) => partnerCard(page).click(),
    (page) => page.getByRole('article', { name: /^kaori: oi/ }).waitFor(),
    ...more,
  );

const family = (...more: Steps): Steps => ['Você', 'Menu', 'Família', ...more];

const asBel = (...more: Steps): Steps => [...signIn('bel', 'brigadeiro-de-colher'), ...family(...more)];

const asRafael = (...more: Steps): Steps => [...signIn('rafael', 'pao-de-queijo'), ...more];

const inConfig = (...more: Steps): Steps => inPedal('Mais opções', 'Configurações do canal', ...more);

/** Opens an invite link, and forgets the pending invite, which would show on the screens that follow. */
const invited = (code: string) => async (page: Page) => {
  // Builds the link on the address of the open page: scheme, host and port stay, and
  // `/c/VemPedalar` replaces the path and the query. The app must therefore be open already, since
  // a blank page's address cannot serve as a base.
  await page.goto(new URL(`/c/${code}`, page.url()).href);
  // Takes the heading of a valid invite as well as that of a dead one, because both kinds of code
  // come through here. It stands before the removal below, as the app could otherwise store the
  // pending invite after it was removed.
  await page.getByRole('heading', { name: /#pedal|Convite indisponível/ }).waitFor();
  await page.evaluate(() => localStorage.removeItem('bv.pendingInvite'));
};

/**
 * Makes the file in memory, in the shape that Playwright takes for uploads, so no picture has to
 * lie on the disk. The picture's name carries over: `painted('praia')` is called praia.png.
 */
const painted = (name: Picture) => ({ name: `${name}.png`, mimeType: 'image/png', buffer: paint(name) });

const pickPhoto: Step = async (page) => {
  await attach(page, 'Foto', painted('praia'));
  await opens('Enviar foto')(page);
};

const inEditor = (...more: Steps): Steps => inTrips(pickPhoto, 'Editar', opens('Editor de foto'), ...more);

const creating = (entry: string, ...more: Steps): Steps => [(page) => create(page, entry), ...more];

/**
 * The post's text is awaited because the steps that follow take the first match on the page. 'Mais
 * opções' pressed too early could belong to a post of the feed that is being left.
 */
const tagged: Steps = ['Início', '#viagens', shows('Fim de tarde sem filtro')];

const openSunset: Step = (page) => page.getByRole('button', { name: /: Fim de tarde sem filtro/ }).press('Enter');

const openLater: Step = (page) => page.getByRole('button', { name: /: Voz e violão/ }).press('Enter');

/**
 * The `$` keeps longer titles out: `live-host` starts a live called 'Sarau de domingo', which the
 * pattern would fit as well without it.
 */
const openLive: Step = (page) => page.getByRole('button', { name: /: Sarau$/ }).press('Enter');

/**
 * `holdStoryTime` has finished before `more` opens a story. `void` drops what it returns, because
 * a step has to resolve to nothing.
 */
const watching = (...more: Steps): Steps => ['Início', async (page) => void (await holdStoryTime(page)), ...more];

/**
 * Hands over one file for each entry of `PICTURES`. Some ways go on to press 'Foto 2', so the list
 * must hold at least two.
 */
const fillGallery: Step = (page) =>
  choose(page.getByRole('button', { name: 'Permitir acesso' }), PICTURES.map(painted));

/** A voice session, which leaves no line in the demo's talks. */
const inVoice = (...more: Steps): Steps => [
  'Conversas',
  'Canais',
  'canal pedal',
  'Mais opções',
  'Começar sessão de voz',
  'Nome da sessão',
  write('Rota de domingo'),
  enter,
  (page) => page.getByRole('button', { name: 'Efeitos' }).waitFor(),
  ...more,
];

const holdingToTalk: Step = async (page) => {
  // Enter flips the switch and does not set it to a given state. The way counts on it being off at
  // the start, as 'Segure para falar' is pressed in the call later on.
  await page.getByRole('switch', { name: 'Apertar para falar' }).press('Enter');
  await page.keyboard.press('Escape');
};

/** Signs the demo's marina in. */
export const SIGN_IN = signIn('marina', 'cafe-com-leite');

/** Puts the chat into its compact look. */
export const COMPACT: Steps = [
  'Você',
  'Menu',
  'Aparência e temas',
  'Compacto',
  backInSheet,
  (page) => page.getByRole('dialog').waitFor({ state: 'hidden' }),
  'Voltar',
  'Conversas',
];

/** The screens of whoever isn't signed in, just registered or isn't marina, with the steps that lead there. */
export const OUTSIDE: Screens = {
  landing: [],
  'sign-in': ['Já tenho conta'],
  'sign-in-refused': ['Já tenho conta', 'Apelido', write('marina'), 'Senha', write('errada'), enter],
  register: ['Criar conta'],
  terms: ['Criar conta', 'Termos de Uso'],
  invite: [invited('VemPedalar')],
  'invite-dead': [invited('NaoExiste')],
  'invite-register': [invited('VemPedalar'), 'Criar conta'],
  'first-name': signUp,
  'first-photo': [...signUp, 'Continuar'],
  'first-interests': [...signUp, 'Continuar', 'Pular', 'Games'],
  'first-age': born(1990),
  'first-second-factor': [...born(1990), enter],
  'first-ready': [...born(1990), enter, 'Agora não'],
  'first-ready-13-17': [...born(new Date().getFullYear() - 15), enter, 'Agora não'],
  'too-young': [...born(new Date().getFullYear() - 10), enter],
  'talks-empty': [...born(1990), enter, 'Agora não', 'Entrar no Vorla', 'Conversas'],
  'channels-empty': [...born(1990), enter, 'Agora não', 'Entrar no Vorla', 'Canais'],
  'call-ring': [beRung],
  // Of somebody without friends, so that it stands in no other screen's feed.
  'live-host': [
    ...born(1990),
    enter,
    'Agora não',
    'Entrar no Vorla',
    ...creating('Ao vivo', 'Ajustes', write('Sarau de domingo'), 'Quem vê:', 'Amigos', 'Começar live'),
    shows('AO VIVO · 0'),
    'Mensagem no chat ao vivo',
    write('boa noite, gente!'),
    enter,
    'Reagir',
  ],
  'safety-dependent': asBel(),
  'safety-dependent-rules': asBel('Regras'),
  'safety-notice': asRafael((page) => page.getByRole('button', { name: 'Entendi' }).waitFor()),
  'safety-own-reports': asRafael(...settings('Suas denúncias')),
  'safety-ticket': asRafael(...settings('Pedir ajuda à equipe'), '#1'),
  'safety-watch': [
    ...signIn('equipe', 'de-olho-na-rede'),
    'Canais',
    'canal ajuda',
    'Mensagem',
    write('/watch #viagens'),
    enter,
    (page) => page.getByText('eu levo o café').waitFor(),
  ],
  'second-factor': [
    scenes.asNewcomer(),
    ...settings('Segurança'),
    'Ativar',
    ...passing('Cadastre no app autenticador'),
    'Código',
    scenes.writeCode,
    enter,
    ...passing('Guarde os códigos de recuperação'),
    'Guardei os códigos',
    'Segurança',
    'Desativar',
    ...passing('Desativar a verificação'),
    async (page) => {
      // Ends the session in this browser only, without the app's own sign-out, which can stop at a
      // question, as `direct-encrypted` shows. The dialog for turning the second factor off was
      // opened above but not confirmed, so the next sign-in still asks for a code.
      await page.evaluate(() => localStorage.removeItem('bv.session'));
      await page.reload();
    },
    'Já tenho conta',
    'Apelido',
    scenes.writeOwnNick,
    'Senha',
    write('segredo de teste'),
    enter,
    shows('Digite o código do seu app autenticador'),
  ],
  'devices-sign-out': [
    scenes.asNewcomer(scenes.withTwoDevices),
    ...settings('Aparelhos conectados'),
    'Encerrar a sessão em',
    ...passing('O aparelho sai da sua conta'),
    'Encerrar',
    shows('Confirme que é você'),
  ],
  'account-forms': [
    scenes.asNewcomer(),
    ...settings('E-mail e telefone'),
    (page) => page.getByRole('textbox', { name: 'E-mail' }).focus(),
    scenes.writeOwnNick,
    write('@exemplo.com.br'),
    'Enviar código',
    ...passing('Mandamos um código'),
    leave,
    'Senhas de app',
    'Nome da senha nova',
    write('Notebook'),
    enter,
    'Revogar:',
    ...passing('cai na hora'),
    leave,
    'Apps instalados',
    'Tirar Agendar',
    'Instalar Agendar',
    ...passing('Instalar para mim'),
    backInSheet,
    leave,
    'Excluir minha conta',
    'Pedir exclusão',
    shows('A equipe analisa o pedido'),
  ],
  'themes-own': [
    scenes.asNewcomer(),
    'Você',
    'Menu',
    'Aparência e temas',
    'Novo tema',
    write('Meu tema'),
    'Fundo:',
    opens('Fundo'),
    checked,
    'Pronto',
    'Compartilhar',
    ...passing('Mande este código'),
    (page) => page.getByRole('button', { name: 'Fechar' }).first().press('Enter'),
    'Salvar tema',
    ...passing('Usando agora: Meu tema'),
    'Excluir Meu tema',
    opens('Excluir tema'),
  ],
  'inbox-sent': [
    scenes.asNewcomer(scenes.withSentRequest),
    'Caixa de entrada',
    'Pedidos e convites',
    shows('Enviados'),
  ],
  'safety-family-new': [
    scenes.asNewcomer(),
    ...family((page) => page.getByRole('heading', { name: 'Ligar a conta' }).waitFor()),
  ],
  'room-left': [
    scenes.asNewcomer(scenes.withRuledChannel),
    'Busca',
    'Buscar canais',
    scenes.writeOthersNick,
    shows('1 canal público'),
    'Entrar em',
    opens('Regras de'),
    // The button below waits for as long as the question stands.
    expectAccessible,
    'Aceito',
    'Mensagem',
    scenes.beBanned,
    shows('Enquanto o bloqueio valer'),
  ],
  'direct-encrypted': [
    scenes.asNewcomer(scenes.withFriend),
    'Conversas',
    (page) => page.getByRole('button', { name: /^rui-/ }).press('Enter'),
    'Mensagem',
    write('oi, rui'),
    enter,
    (page) => page.getByRole('img', { name: 'Enviada' }).waitFor(),
    checked,
    'Mais opções',
    'Denunciar',
    'Outro motivo',
    'Enviar denúncia',
    ...passing('Denúncia enviada'),
    leave,
    'Voltar',
    'Você',
    'Menu',
    'Sair desta conta',
    opens('Sair e perder as mensagens cifradas?'),
  ],
  'call-volume': [
    scenes.asNewcomer(scenes.withFriend),
    'Conversas',
    (page) => page.getByRole('button', { name: /^rui-/ }).press('Enter'),
    'Ligar',
    scenes.otherJoinsCall,
    (page) => page.getByRole('dialog').getByRole('button', { name: /^rui-/ }).waitFor(),
    checked,
    (page) => page.getByRole('dialog').getByRole('button', { name: /^rui-/ }).press('Enter'),
    opens('Volume de'),
  ],
  'live-viewer': [scenes.asNewcomer(scenes.withLiveOf('rui')), openLive, 'Pedir para entrar', shows('Pedido pendente')],
  'live-requests': [
    scenes.asNewcomer(scenes.withLiveOf('lia')),
    scenes.otherAsksForStage,
    openLive,
    shows('Pedidos para entrar'),
  ],
};

/** Every screen and sheet of the signed-in app, with the steps that lead there. */
export const INSIDE: Screens = {
  home: ['Início', shows('EM ALTA')],
  inbox: inInbox(),
  'inbox-options': inInbox('Opções: arquivar'),
  'inbox-delete': inInbox('Selecionar itens para excluir', 'Selecionar todos', 'Excluir selecionados'),
  'inbox-archive': inInbox('Arquivados'),
  notifications: ['Você', 'Menu', 'Notificações', shows('Sem avisos neste navegador')],
  sounds: settings('Sons'),
  'sounds-pick': [...settings('Sons'), 'Som de Conectar:'],
  'home-write': ['Início', 'Escrever uma publicação', write('Bom dia! #café')],
  'home-create': ['Início', 'Criar'],
  'home-tag': ['Início', '#café', shows('Terceira xícara')],
  'home-replies': [...tagged, '3 respostas', 'Sua resposta', write('que vista')],
  'home-menu': [...tagged, 'Mais opções'],
  'home-share': [...tagged, 'Compartilhar'],
  post: ['Início', openSunset, 'Responder a duda', write('que vista')],
  'post-menu': ['Início', openSunset, shows('que cor é essa'), 'Mais opções'],
  'saved-posts': ['Você', 'Menu', 'Salvos'],
  talks: ['Conversas'],
  'talks-new': ['Conversas', 'Novo'],
  channels: ['Canais'],
  'channels-none-found': ['Canais', 'Buscar canal', write('xadrez às cegas')],
  discover: ['Canais', 'Descobrir canais'],
  'discover-filters': ['Canais', 'Descobrir canais', 'Filtros'],
  'discover-own': ['Canais', 'Descobrir canais', 'Seus canais'],
  search: ['Busca'],
  'search-password': [
    'Conversas',
    'Buscar',
    'Buscar canais',
    write('xadrez'),
    shows('1 canal público'),
    'Entrar em #xadrez',
  ],
  'search-posts': ['Busca', 'Publicações', 'Texto da publicação', write('de')],
  'search-topics': ['Busca', 'Fóruns', 'Título ou texto do tópico', write('de')],
  'find-people': ['Conversas', 'Adicionar amigo'],
  'find-people-found': ['Conversas', 'Adicionar amigo', 'Apelido, e-mail ou telefone', write('nin')],
  'new-group': ['Conversas', 'Novo', 'Novo grupo', 'duda'],
  'create-channel': ['Canais', 'Criar canal', 'Nome do canal', write('corrida')],
  'create-channel-entry': ['Conversas', 'Novo', 'Criar canal', 'Com senha'],
  'invite-join': [invited('VemPedalar')],
  'invite-link': ['Canais', 'canal pedal', 'Mais opções', 'Convidar por link', 'Validade e usos'],
  config: inConfig(),
  'config-general': inConfig('Geral'),
  'config-zone': inConfig('Geral', 'Fuso horário'),
  'config-roles': inConfig('Cargos', 'Cargo de gabi', 'Apelido', write('@')),
  'config-modes': inConfig('Modos'),
  'config-rules': inConfig('Regras', 'Mais uma regra'),
  'config-media': inConfig('Áudio e vídeo'),
  'config-forum': inConfig('Fórum'),
  'config-events': inConfig('Eventos'),
  'config-voice': inConfig('Sessões de voz'),
  'config-social': inConfig('Seguidores e publicações'),
  'config-requests': ['Canais', 'canal pedal-equipe', 'Mais opções', 'Configurações do canal', 'Pedidos de entrada'],
  'config-widget': inConfig('Widget para sites'),
  'config-apps': inConfig('Apps'),
  'config-agents': inConfig('Agentes', 'Testar conexão', 'Editar', 'O que fez'),
  'config-agents-new': inConfig('Agentes', 'Novo agente'),
  'config-webhooks': inConfig('Integrações', 'Nome da integração', write('Deploy'), enter),
  'config-lists': inConfig('Bloqueados e exceções'),
  'config-links': inLinked('Mais opções', 'Configurações do canal', 'Rede parceira', 'Vizinha', '#anime'),
  'config-registry': inConfig('Registro'),
  'room-rules': ['Canais', 'canal cafe'],
  room: inTrips(),
  'room-menu': inTrips('Mais opções'),
  'room-menu-notifications': inTrips('Mais opções', 'Notificações'),
  'room-people': inTrips('Quem está onde'),
  'room-person': inTrips('Quem está onde', 'caio'),
  'room-message': inTrips('caio: eu levo o café'),
  'room-remind': inTrips('caio: eu levo o café', 'Lembrar-me'),
  'room-answer': inTrips('caio: eu levo o café', 'Responder'),
  'room-thread': inTrips('luiza: eu levo o kit', 'Abrir fio'),
  'room-attach': inTrips('Anexar'),
  'room-gif': inTrips('Anexar', 'GIF', opens('GIFs')),
  'photo-preview': inTrips(pickPhoto),
  'photo-crop': inEditor('1:1'),
  'photo-filter': inEditor('Filtros', 'Original'),
  'photo-adjust': inEditor('Ajustar'),
  'photo-text': inEditor('Texto', 'Adicionar texto'),
  'photo-sticker': inEditor('Adesivos', 'Adesivo 😀'),
  'photo-draw': inEditor('Desenhar'),
  'camera-permission': [
    (page) => setCameraPermission(page, 'prompt'),
    ...creating('Story', shows('Permita o uso da câmera')),
  ],
  'camera-story': creating('Story', 'Layout'),
  'camera-live': creating('Ao vivo', 'Efeitos'),
  'gallery-permission': creating('Vídeo', shows('Permita o acesso às suas fotos')),
  gallery: creating('Publicação', fillGallery, 'Selecionar várias', 'Foto 2'),
  'create-post': creating('Publicação', fillGallery, 'Selecionar várias', 'Foto 2', 'Avançar', 'Adicionar enquete'),
  'create-story': creating('Story', 'Texto', 'Hashtag', write('domingo'), 'Pôr no story'),
  'create-story-mention': creating('Story', 'Texto', 'Marcar', opens('Marcar alguém')),
  'create-story-countdown': creating('Story', 'Texto', 'Contagem', 'Amanhã'),
  'create-story-slider': creating('Story', 'Texto', 'Controle', 'Emoji 🔥'),
  'create-status': creating('Status', 'Comendo'),
  'create-audience': creating('Status', 'Quem vê:', opens('Quem vê este status')),
  'create-live': creating('Ao vivo', 'Ajustes', write('Sarau de domingo')),
  'live-early': ['Início', openLater, shows('Esta live ainda não começou.')],
  story: watching('duda, novo', '75%', shows('média')),
  'story-question': watching('duda, novo', 'Próximo', shows('Que bolo eu faço')),
  'story-own': watching('Ver seu story', 'Respostas (1)'),
  'room-color': inTrips('Cor da escrita'),
  'room-emoji': inTrips('Emojis'),
  'room-schedule': inTrips('Anexar', 'Agendar mensagem', opens('Agendar mensagem')),
  'room-recording': inTrips('Gravar mensagem de voz', (page) => page.getByLabel(/^Gravando/).waitFor()),
  'room-picture': inTrips('Mensagem', 'Foto praia.png'),
  'room-linked': inLinked(),
  'room-whois': inLinked('Quem está onde', 'nanquim'),
  'room-community': inCooking(),
  'room-polls': ['Canais', 'canal cinema'],
  'room-going': inCooking(upToTheCard, '4 vão.'),
  'room-going-on': inCooking('Quem está onde'),
  'poll-new': inTrips('Anexar', 'Enquete', opens('Nova enquete')),
  'event-new': ['Canais', 'canal pedal', 'Anexar', 'Evento', opens('Novo evento'), 'Presencial'],
  'welcome-editor': ['Canais', 'canal pedal', 'Anexar', 'Boas-vindas', opens('Boas-vindas'), 'Mensagem aleatória'],
  forum: inCooking('Fórum'),
  'forum-new': inCooking('Fórum', 'Novo tópico'),
  'forum-topic': inCooking('Fórum', 'Resolvidos', 'Meu pão de queijo'),
  'forum-reply': inCooking('Fórum', 'Bolo de rolo', 'Responder a yara', 'Formatar e anexar'),
  events: inCooking('Eventos'),
  event: inCooking('Eventos', 'Noite do nhoque', 'Lembrar-me'),
  'channel-feed': inCooking('Voz agora'),
  'quiz-cards': ['Canais', 'canal jogos', (page) => page.getByText('Não foi dessa vez').waitFor()],
  'quiz-ranking': ['Canais', 'canal jogos', 'Abrir o ranking do Zembaroo'],
  'quiz-setup': ['Canais', 'canal jogos', 'Abrir o ranking do Zembaroo', 'Configuração'],
  'quiz-bot-card': ['Canais', 'canal tecnologia', 'Participar', (page) => page.getByText('seu número é').waitFor()],
  direct: ['Conversas', 'duda'],
  'direct-menu': ['Conversas', 'duda', 'Mais opções'],
  group: ['Conversas', 'Café de sábado'],
  'group-menu': ['Conversas', 'Café de sábado', 'Mais opções'],
  'group-photos': ['Conversas', 'Café de sábado', 'Fotos e arquivos'],
  you: ['Você'],
  'profile-photos': ['Você', 'Fotos'],
  'profile-wall': ['Você', 'Scraps', 'Denunciar'],
  'profile-wall-settings': ['Você', 'Scraps', 'Configurações de recados'],
  'profile-bio': ['Você', 'Editar perfil'],
  'profile-extras': ['Você', 'Personalizar'],
  'profile-friend': ['Você', 'Abrir perfil de duda'],
  'profile-friend-wall': ['Você', 'Abrir perfil de rafael', 'Scraps', 'Deixar um recado', write('Oi!')],
  'profile-friend-menu': ['Você', 'Abrir perfil de rafael', 'Amigos'],
  menu: ['Você', 'Menu'],
  'name-and-status': ['Você', 'Menu', 'Editar nome e status'],
  themes: ['Você', 'Menu', 'Aparência e temas'],
  'themes-new': ['Você', 'Menu', 'Aparência e temas', 'Novo tema'],
  'themes-import': ['Você', 'Menu', 'Aparência e temas', 'Importar'],
  settings: ['Você', 'Menu', 'Configurações'],
  aliases: settings('Aliases'),
  'aliases-new': [...settings('Aliases'), 'Novo alias'],
  reminders: settings('Lembretes e agendadas'),
  security: settings('Segurança'),
  privacy: settings('Privacidade'),
  'post-privacy': settings('Privacidade das publicações'),
  age: settings('Idade'),
  contact: settings('E-mail e telefone'),
  birthday: settings('Aniversário'),
  blocked: settings('Bloqueados'),
  'app-passwords': [...settings('Senhas de app'), 'Como conectar'],
  apps: settings('Apps instalados'),
  'outside-apps': settings('Apps com acesso'),
  devices: settings('Aparelhos conectados'),
  'people-order': settings('Pessoas nos canais'),
  export: settings('Exportar meus dados'),
  'delete-account': settings('Excluir minha conta'),
  help: settings('Ajuda, atalhos e comandos'),
  'help-commands': [...settings('Ajuda, atalhos e comandos'), 'Comandos'],
  'help-modes': [...settings('Ajuda, atalhos e comandos'), 'Modos'],
  'help-colors': [...settings('Ajuda, atalhos e comandos'), 'Cores'],
  'safety-report': inTrips('caio: eu levo o café', 'Denunciar mensagem', opens('Denunciar mensagem'), 'Outro motivo'),
  call: inVoice('Efeitos'),
  'call-devices': inVoice('Ligar câmera', 'Áudio e aparelhos', (page) => page.getByRole('radio').first().waitFor()),
  'call-hold-to-talk': [
    ...settings('Voz e vídeo'),
    holdingToTalk,
    'Voltar para Você',
    'Voltar',
    ...inVoice('Segure para falar'),
  ],
  'call-bar': inVoice('Minimizar a chamada', 'Voltar'),
  'call-settings': settings('Voz e vídeo'),
  'safety-tickets': settings('Pedir ajuda à equipe'),
  'safety-ticket-new': [...settings('Pedir ajuda à equipe'), 'Novo pedido'],
  'safety-family': family(opens('Família')),
  'safety-family-requests': family('Pedidos'),
  'safety-family-request': family('vitor'),
  'safety-family-rules': family('Regras'),
  'safety-family-activity': family('Atividade'),
  'safety-family-talks': family('Externas'),
  'safety-family-audit': family('Registro'),
  'safety-family-link': family('Vínculo'),
  'partners-settings': withPartners(...settings('Outras redes'), (page) => page.getByText('Vizinha ·').waitFor()),
  'partners-rules': [...settings('Outras redes'), (page) => page.getByRole('switch').click(), opens('Regras de uso')],
  'partners-discover': withPartners('Canais', 'Descobrir', (page) => partnerCard(page).waitFor()),
  'partners-channel': inAnime(),
  'partners-person': inAnime('Opções de kaori', opens('kaori')),
  'partners-direct': inAnime('Opções de kaori', 'Conversa direta', (page) => page.getByRole('note').waitFor()),
  legal: settings('Privacidade e termos'),
  'devices-rename': [
    ...settings('Aparelhos conectados'),
    (page) => page.getByText('este aparelho').waitFor(),
    'Vorla',
    shows('Renomear aparelho'),
  ],
  'room-modes': inPedal('Mais opções', 'Modos do canal', checked, 'Modo lento', checked, backInSheet, 'Pôr senha'),
  'room-moderation': inPedal(
    'Quem está onde',
    'gabi',
    checked,
    'Cargo no canal',
    checked,
    backInSheet,
    'Tirar do canal',
  ),
  'welcome-reading': inTrips('Mensagem', write('/boasvindas'), enter, opens('Boas-vindas')),
  'group-files': ['Conversas', 'Café de sábado', 'Fotos e arquivos', 'Arquivos', checked, 'Links'],
  'create-story-poll': creating('Story', 'Texto', 'Enquete', opens('Enquete')),
  'create-video': creating('Vídeo', fillGallery),
  'profile-lives': ['Você', 'Lives'],
  'search-people': ['Busca', 'Pessoas', 'Apelido, e-mail ou telefone', write('nin')],
  'partners-menu': inAnime('Mais opções', opens('#anime')),
  compact: [...COMPACT, checked, 'duda', checked, 'Voltar', 'Canais', 'canal viagens'],
};

/**
 * A string step reaches these roles and no others. A switch, a heading or an image needs a
 * function, as in `holdingToTalk`. The order here has no effect, since the matches of all roles
 * are joined and the first in the page is taken.
 */
const ROLES = ['button', 'tab', 'radio', 'checkbox', 'link', 'textbox', 'article'] as const;

/** The menu of a message opens by a long press. */
const touch = async (control: Locator) =>
  control.click({ delay: (await control.getAttribute('role')) === 'article' ? 500 : 0 });

/** Goes the way to a screen from where the app starts, and waits until everything on it has come. */
export async function walk(page: Page, steps: Steps, press: (control: Locator) => Promise<void> = touch) {
  for (const step of steps) {
    if (typeof step !== 'string') {
      await step(page);
      continue;
    }
    // The text has to open the control's accessible name, and a space, a comma or the end has to
    // follow. 'Foto' fits 'Foto 2' but not 'Fotos e arquivos', because the `s` is neither. Upper
    // and lower case count. Escaping matters for steps such as 'Respostas (1)' or '4 vão.', whose
    // brackets and dot would otherwise be read as parts of a pattern.
    const name = new RegExp(`^${escaped(step)}(?![^\\s,])`);
    // One joined locator lets the press wait for whichever role turns up, instead of trying the
    // roles in turn. `reduce` has no starting value, so `ROLES` must not be empty.
    const controls = ROLES.map((role) => page.getByRole(role, { name })).reduce((some, more) => some.or(more));
    // "Canais" means the app's tab, not the feed's.
    await press(controls.and(page.locator(':not([role=tablist][aria-label="Publicações"] > *)')).first());
  }
  await finished(page);
}

/**
 * Both waits are needed, in this order. A page on which nothing has been drawn holds no progress
 * bar either, so the count alone would pass at once; the first element with a role proves that the
 * app has drawn something. It only has to be attached, since the first one in the page may be
 * invisible.
 */
async function finished(page: Page): Promise<void> {
  await page.locator('#root [role]').first().waitFor({ state: 'attached' });
  // A layer becomes a dialog a moment after it is drawn.
  const unfinished = '[role=progressbar]:not([aria-valuenow]), [aria-modal]:not([role], [aria-hidden=true])';
  // A progress bar with a value counts as content and holds nothing up; one without a value means
  // that something is still loading. A layer is unfinished while it has `aria-modal` but no role,
  // unless it is hidden from assistive technology. The count is repeated until it is zero, and
  // after 30 seconds the walk fails.
  await expect(page.locator(unfinished)).toHaveCount(0, { timeout: 30_000 });
}
