import { expect, type Page } from '@playwright/test';
import { MOTIONS, paintGif } from '../server/product/gifs/gifPictures';
import { channel, type Person } from '../server/testing';
import {
  adult,
  answer,
  apiOf,
  button,
  friendsTalk,
  holdBack,
  matrix,
  nick,
  see,
  startAs,
  test,
  textbox,
  toMenu,
} from './people';
import { choose, cornersPhoto, countAddresses } from './photos';
import { create, holdStoryTime, startAlone } from './publishing';

const postsOf = (who: Person) => apiOf(who).userPosts(who.userId);
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
const atHome = (page: Page) => expect(page.getByRole('tab', { name: 'Início' })).toBeVisible();

async function friends() {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  await friendsTalk(ana, rui);
  return [ana, rui] as const;
}

test('four photos, one of them edited, and a poll outlast a step back and a failed upload', async ({ browser }) => {
  const [ana, rui] = await friends();
  const page = await startAlone(browser, ana);
  const addresses = await countAddresses(page);
  await create(page, 'Publicação');
  const sizes = [30, 40, 50, 60];
  const photos = sizes.map((side) => cornersPhoto(`${side}.jpg`, [side, 20]));
  const moving = paintGif({ motion: MOTIONS.sun, colors: ['000000', 'ffffff'], w: 50, h: 20 });
  await choose(button(page, 'Escolher do aparelho'), {
    name: 'desenho.svg',
    mimeType: 'image/svg+xml',
    buffer: Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>'),
  });
  await expect(page.getByRole('alert')).toHaveText('um SVG não aparece como foto; escolha um JPG ou PNG');
  await choose(
    button(page, 'Escolher do aparelho'),
    photos.with(2, { name: '50.gif', mimeType: 'image/gif', buffer: moving }),
  );
  await button(page, 'Editar a foto 2').click();
  await button(page, 'Girar para a direita').click();
  await button(page, 'Concluir edição').click();
  await expect(button(page, 'Editar a foto 3'), 'which would stop the GIF').toBeHidden();
  await button(page, 'Mover a foto 2 para a esquerda').click();
  await textbox(page, 'Texto da publicação').fill('a'.repeat(2001));
  await expect(page.getByRole('alert')).toHaveText('Longo demais: 1 letra a mais.');
  await textbox(page, 'Texto da publicação').fill('Quatro cantos');
  await button(page, 'Adicionar enquete').click();
  await page.keyboard.press('Escape');
  await create(page, 'Publicação');
  await textbox(page, 'Opção 1 da enquete').fill('Azul');
  await button(page, 'Publicar').click();
  await expect(page.getByRole('alert')).toHaveText('a enquete precisa de pelo menos 2 opções');
  await textbox(page, 'Opção 2 da enquete').fill('Verde');

  await page.route('**/media/*/upload*', (route) => route.abort(), { times: 1 });
  await button(page, 'Publicar').click();
  await expect(page.getByRole('alert')).toContainText('sem conexão');
  await expect.poll(addresses).toBe(5);
  await button(page, 'Publicar').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  await atHome(page);

  const posts = await apiOf(rui).userPosts(ana.userId);
  expect(posts).toMatchObject([{ body: 'Quatro cantos', poll: { options: [{ text: 'Azul' }, { text: 'Verde' }] } }]);
  const shapes = await page.evaluate(
    ([addresses, token]) =>
      Promise.all(
        addresses.map(async (mxc) => {
          const headers = { authorization: `Bearer ${token}` };
          const file = await fetch(mxc.replace('mxc://', '/_matrix/client/v1/media/download/'), { headers });
          const { width, height } = await createImageBitmap(await file.blob());
          return `${width}x${height}`;
        }),
      ),
    [posts[0]!.attachments!.map(({ media }) => media), rui.accessToken] as const,
  );
  expect(shapes).toEqual(['20x40', '30x20', '50x20', '60x20']);
});

test('the photos of an unfinished post stay with its text, and leave the browser with it or with the account', async ({
  browser,
}) => {
  const page = await startAlone(browser, await adult('ana'));
  const addresses = await countAddresses(page);
  const written = textbox(page, 'Texto da publicação');
  await button(page, 'Escrever uma publicação').click();
  for (const text of ['Festa hoge', 'Festa hoje']) {
    await textbox(page, 'Escrever uma publicação').fill(text);
    await choose(button(page, 'Foto'), cornersPhoto());
    await button(page, 'Fechar o editor').click();
    await expect(written).toHaveValue(text);
    if (text === 'Festa hoje') await button(page, 'Editar a foto 2').waitFor();
    await page.goBack();
  }
  await button(page, 'Publicar').click();
  await button(page, 'Escrever uma publicação').click();
  await textbox(page, 'Escrever uma publicação').fill('Bom dia');
  await button(page, 'GIF').click();
  await page.keyboard.press('Escape');
  await expect(written).toHaveValue('Bom dia');
  await page.goBack();
  await button(page, 'Publicar').click();
  await create(page, 'Publicação');
  await expect(written).toHaveValue('Festa hoje');
  await button(page, 'Editar a foto 2').waitFor();
  await button(page, 'Fechar').click();
  await answer(page, 'Descartar');
  await expect.poll(addresses).toBe(0);

  await create(page, 'Publicação');
  await choose(button(page, 'Escolher do aparelho'), [
    cornersPhoto('a.jpg', [30, 20]),
    cornersPhoto('b.jpg', [40, 20]),
  ]);
  await button(page, 'Editar a foto 2').waitFor();
  await page.keyboard.press('Escape');
  await toMenu(page);
  expect(await addresses()).toBeGreaterThan(0);
  await button(page, 'Sair desta conta').click();
  await answer(page, 'Sair mesmo assim');
  await button(page, 'Já tenho conta').waitFor();
  await expect.poll(addresses).toBe(0);
});

test('a publish whose screen was closed moves no other, and comes back when it fails', async ({ browser }) => {
  const ana = await adult('ana');
  const page = await startAs(browser, ana);
  await page.route('**/v1/me/privacy', (route) => route.abort());
  const sendAndLeave = async () => {
    const letThrough = await holdBack(page, '**/v1/posts');
    await button(page, 'Começar live').click();
    await button(page, 'Fechar').click();
    return letThrough;
  };
  await create(page, 'Ao vivo');
  await button(page, 'Ajustes').click();
  await textbox(page, 'Título da live').fill('Ensaio');
  await expect(button(page, 'Quem vê: Amigos')).toBeVisible();
  (await sendAndLeave())(false);
  await see(page, 'O que você pediu há pouco não foi feito');

  await create(page, 'Ao vivo');
  await expect(textbox(page, 'Título da live')).toHaveValue('Ensaio');
  const letThrough = await sendAndLeave();
  await create(page, 'Status');
  const made = page.waitForResponse('**/v1/posts');
  letThrough(true);
  expect((await made).request().postDataJSON()).toMatchObject({ kind: 'live', audience: 'friends' });
  await textbox(page, 'Texto do status').fill('ensaiando');
  await radio(page, 'Ouvindo').click();
  await button(page, 'Publicar').click();
  await atHome(page);

  await create(page, 'Status');
  await see(page, /Seu status agora: 🎧 ensaiando · some em 2[34] h/);
  await button(page, 'Apagar meu status').click();
  await expect(button(page, 'Apagar meu status')).toBeHidden();
  expect((await apiOf(ana).notes([ana.userId]))[ana.userId]).toBeFalsy();
});

test('a post as a channel rings its tile for the members at once, until they look', async ({ browser }) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: ana.baseUrl, url: ana.baseUrl }, ana, { registered: true });
  await matrix(rui, 'POST', `/join/${roomId}`);
  const [page, other] = await Promise.all([startAs(browser, ana), startAs(browser, rui)]);
  await other.getByRole('tab', { name: 'Canais' }).last().click();
  await button(other, new RegExp(`^canal ${name}`)).waitFor();

  await create(page, 'Story');
  await button(page, 'Texto').click();
  await textbox(page, 'Texto do story').fill('Hoje tem ensaio');
  await radio(page, `Publicar em #${name}`).click();
  await expect(button(page, 'Quem vê: Público')).toBeDisabled();
  await button(page, 'Compartilhar').click();

  await button(other, `#${name}, 1 status, novo`).click();
  await button(other, 'Voltar').click();
  await expect(button(other, `#${name}, 1 status`)).toBeVisible();
  await apiOf(ana).startLive((await apiOf(ana).createPost({ kind: 'live', body: 'No ar', room_id: roomId })).id);
  await expect(button(other, `#${name}, ao vivo, novo`)).toContainText('AO VIVO');
});

test('a story with all eight stickers is answered, and its author reads the answers', async ({ browser }) => {
  const [ana, rui] = await friends();
  const page = await startAs(browser, ana);
  await holdStoryTime(page);
  await create(page, 'Story');
  await button(page, 'Texto').click();
  await textbox(page, 'Texto do story').fill('Sábado!');
  await radio(page, 'Fundo 2').click();
  await button(page, 'Marcar').click();
  await button(page, `Marcar ${nick(rui)}`).click();
  for (const [tool, field, max, text] of [
    ['Hashtag', 'Hashtag', 51, '#Samba'],
    ['Música', 'Música', 80, 'Trem das onze'],
    ['Enquete', 'Pergunta da enquete', 80, 'Vem?'],
    ['Perguntas', 'Pergunta', 80, 'O que eu toco?'],
    ['Contagem', 'Título da contagem', 40, 'Show'],
    ['Controle', 'Pergunta do controle', 60, 'Animação'],
  ] as const) {
    await button(page, tool).click();
    await textbox(page, field).focus();
    await page.keyboard.insertText('a'.repeat(99));
    await expect(textbox(page, field)).toHaveValue('a'.repeat(max));
    await textbox(page, field).fill(text);
    if (tool === 'Contagem') await button(page, 'Em 3 dias').click();
    await button(page, 'Pôr no story').click();
  }
  await button(page, 'GIF').click();
  const uploadGif = await holdBack(page, '**/media/*/upload*');
  await button(page, 'GIF: Coração batendo').click();
  await button(page, 'Compartilhar').click();
  uploadGif(true);
  await atHome(page);

  const other = await startAs(browser, rui);
  await holdStoryTime(other);
  await button(other, `${nick(ana)}, novo`).click();
  for (const text of [`@${nick(rui)}`, '#samba', '♫ Trem das onze', 'Sim · Não', 'Sábado!']) await see(other, text);
  await expect(other.locator('[style*="206, 23, 80"]')).toBeVisible();
  await expect(other.getByRole('timer')).toHaveAccessibleName(/^Show: faltam (3 d|2 d 23 h)$/);
  await expect(other.getByRole('img', { name: 'GIF: Coração batendo' })).toBeAttached();
  await textbox(other, 'Responder: O que eu toco?').fill('Cartola');
  await button(other, 'Enviar resposta').click();
  await see(other, 'Resposta enviada ✓');
  await radio(other, '75%').click();
  await see(other, 'média 75% · 1 voto');
  await textbox(other, `Responder para ${nick(ana)}`).fill('estarei lá');
  const refusal = { status: 403, json: { errcode: 'M_FORBIDDEN', error: 'agora não' } };
  await other.route('**/send/**', (route) => route.fulfill(refusal), { times: 1 });
  await button(other, 'Enviar').click();
  await expect(other.getByRole('alert')).toHaveText('agora não');
  await button(other, 'Enviar').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  await expect(button(other, 'Reagir com 🔥')).toBeVisible();

  await button(page, /^Ver seu story/).click();
  await see(page, 'média 75% · 1 voto');
  await button(page, 'Respostas (1)').click();
  await see(page, `${nick(rui)} Cartola`);
  await button(page, 'Apagar').click();
  await atHome(page);
  expect(await postsOf(ana)).toEqual([]);
  await page.getByRole('tab', { name: 'Conversas' }).click();
  await button(page, new RegExp(`^${nick(rui)}`))
    .first()
    .click();
  await expect(page.getByRole('article', { name: '↩ story "Sábado!": estarei lá' })).toHaveCount(1);
});

test('stories play five seconds each, and wait for their photo, a pause, a reply, a scroll and a visit to the author', async ({
  browser,
}) => {
  const [ana, rui] = await friends();
  const lost = { media: 'mxc://localhost/perdida', media_type: 'image/png' };
  for (const body of ['um', 'dois', `três${' longo'.repeat(300)}`])
    await apiOf(ana).createPost({
      kind: 'story',
      body: `story ${body}`,
      audience: 'friends',
      ...(body === 'um' && lost),
    });
  const page = await startAs(browser, rui);
  const loadPhoto = await holdBack(page, '**/download/*/perdida*');
  const pass = await holdStoryTime(page);
  const reply = textbox(page, `Responder para ${nick(ana)}`);
  const shows = (body: string) => see(page, `story ${body}`);
  await button(page, `${nick(ana)}, novo`).click();
  await shows('um');
  await pass(9000);
  loadPhoto(true);
  await see(page, 'Não deu para carregar a foto.');
  await pass(4900);
  await button(page, 'Pausar').click();
  await pass(9000);
  await reply.fill('para o primeiro');
  await button(page, 'Continuar').click();
  await pass(9000);
  await shows('um');

  await button(page, 'Próximo').click();
  await shows('dois');
  await expect(reply).toHaveValue('');
  await button(page, `Perfil de ${nick(ana)}`).click();
  await button(page, 'Voltar').click();
  await shows('dois');
  const sendReply = await holdBack(page, '**/send/**');
  await reply.fill('para o segundo');
  await button(page, 'Enviar').click();
  await button(page, 'Anterior').click();
  await expect(reply).toHaveValue('para o primeiro');
  await see(page, 'Não deu para carregar a foto.');
  await reply.clear();
  sendReply(true);
  await see(page, `Enviado para ${nick(ana)}`);
  const { promise: hasGoneOn, resolve: refuse } = Promise.withResolvers<void>();
  await page.route(
    '**/send/**',
    (route) => hasGoneOn.then(() => route.fulfill({ status: 403, json: { errcode: 'M_FORBIDDEN' } })),
    { times: 1 },
  );
  await reply.fill('de novo');
  await button(page, 'Enviar').click();
  await button(page, 'Próximo').click();
  await shows('dois');
  refuse();
  await see(page, /^O que você pediu há pouco não foi feito/);
  await button(page, 'Anterior').click();
  await expect(reply).toHaveValue('de novo');
  await see(page, 'Não deu para carregar a foto.');
  await reply.clear();
  const sent: string[] = [];
  page.on('request', (request) => void sent.push(request.url()));
  const heart = await button(page, 'Reagir com ❤️').elementHandle();
  const tapTooLate = heart!.evaluate(async (node) => {
    const { x, y } = node.getBoundingClientRect();
    while (node.isConnected) await new Promise(requestAnimationFrame);
    (document.elementFromPoint(x + 9, y + 9) as HTMLElement).click();
  });
  await pass(5000);
  await tapTooLate;
  await shows('dois');
  await pass(5000);
  await shows('três');
  await page.mouse.move(200, 500);
  const goOn = button(page, 'Continuar');
  await expect(async () => {
    await page.mouse.wheel(0, 500);
    await expect(goOn).toBeVisible({ timeout: 1000 });
  }).toPass();
  // The last scroll event comes 100 ms after the scroll, and may hold the story once more.
  await expect(async () => {
    if (await goOn.isVisible()) await goOn.click();
    await pass(5000);
    await expect(goOn).toBeHidden({ timeout: 1000 });
  }).toPass();
  await atHome(page);
  expect(sent.filter((url) => url.includes('/send/'))).toEqual([]);
});
