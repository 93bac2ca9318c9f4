import { expect, type Page } from '@playwright/test';
import { path } from '../src/api/operation';
import { cameraJpeg, PLACE } from '../src/media/photo.testing';
import { answer, button, inTalk, matrix, nick, test } from './people';
import { attach, cornersPhoto, countAddresses, drag, fileOf, inPreview } from './photos';

const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const radio = (page: Page, name: string) => page.getByRole('radio', { name, exact: true });
const slider = (page: Page, name: string) => page.getByRole('slider', { name, exact: true });
const stage = (page: Page) => page.getByRole('img', { name: 'Foto em edição' });

test('what the editor shows is what the other person gets', async ({ browser }) => {
  const { anaPage: ana, ruiPage: rui } = await inTalk(browser);
  await attach(ana, 'Foto', cornersPhoto('deitada.jpg', [300, 200], 6));
  await inPreview(ana, 'Enviar');
  const plain = await fileOf(button(rui, 'Foto deitada.jpg'));
  expect([plain.size, await plain.corners()]).toEqual([
    [200, 300],
    ['blue', 'red', 'yellow', 'green'],
  ]);
  expect((await plain.bytes()).includes(PLACE)).toBe(false);

  await attach(ana, 'Foto', cornersPhoto());
  await inPreview(ana, 'Editar');
  await button(ana, 'Espelhar na horizontal').click();
  await button(ana, 'Girar para a direita').click();
  await radio(ana, '1:1').click();
  await drag(
    slider(ana, 'Endireitar'),
    [
      [0.5, 0.5],
      [0.61, 3],
    ],
    'touch',
  );
  await expect(slider(ana, 'Endireitar')).toHaveAttribute('aria-valuenow', '10');
  await tab(ana, 'Filtros');
  await radio(ana, 'Cálido').click();
  await tab(ana, 'Adesivos');
  await button(ana, 'Adesivo 🔥').click();
  await drag(
    stage(ana),
    [
      [0.5, 0.5],
      [0.2, 0.7],
    ],
    'touch',
  );
  await tab(ana, 'Desenhar');
  await radio(ana, 'Grossa').click();
  await drag(stage(ana), [
    [0.6, 0.8],
    [0.8, 0.8],
    [1.04, 0.8],
  ]);
  await drag(
    stage(ana),
    [
      [0.1, 0.9],
      [0.4, 0.9],
    ],
    'touch',
  );
  await button(ana, 'Desfazer').click();
  await button(ana, 'Restaurar a foto original').click();
  await expect(button(ana, 'Segure para ver o original')).toBeHidden();
  await button(ana, 'Desfazer').click();
  await tab(ana, 'Texto');
  await button(ana, 'Adicionar texto').click();
  await button(ana, 'Adicionar texto').click();
  await radio(ana, 'Fundo').click();
  await radio(ana, 'Cor #111111').click();
  // Unselected, the text leaves more room for the photo.
  await tab(ana, 'Filtros');
  await tab(ana, 'Texto');
  await drag(stage(ana), [
    [0.5, 0.5],
    [0.5, 0.25],
  ]);
  await ana.getByRole('textbox', { name: 'Texto da foto' }).fill('um texto comprido que não cabe numa linha só');
  await ana.keyboard.press('Escape');
  // As on a phone, the field gets no blur event before the button acts.
  await button(ana, 'Concluir edição').evaluate((node: HTMLElement) => [node.click(), node.click()]);
  await inPreview(ana, 'Editar de novo');
  await expect(button(ana, 'Desfazer')).toBeDisabled();
  await tab(ana, 'Texto');
  await expect(stage(ana)).toContainText('um texto comprido');
  await expect(stage(ana), 'a text that nobody wrote').not.toContainText('Toque para editar');
  await button(ana, 'Segure para ver o original').hover();
  await ana.mouse.down();
  await expect(stage(ana)).not.toContainText('um texto comprido');
  await ana.mouse.up();
  await ana.keyboard.press('Escape');

  // A crop and back, finished in between, moves nothing.
  await inPreview(ana, 'Editar de novo');
  await drag(slider(ana, 'Canto tl'), [
    [0.5, 0.5],
    [4.5, 4.5],
  ]);
  await button(ana, 'Concluir edição').click();
  await inPreview(ana, 'Editar de novo');
  await radio(ana, 'Original').click();
  await radio(ana, '1:1').click();
  await button(ana, 'Concluir edição').click();
  await inPreview(ana, 'Enviar foto editada');

  const edited = await fileOf(button(rui, 'Foto cantos-editada.jpg'));
  expect([edited.size, await edited.corners()]).toEqual([
    [800, 800],
    ['yellow', 'green', 'blue', 'red'],
  ]);
  // Straightened clockwise, the border between the two halves falls to the right.
  expect(await edited.colors([0.02, 0.47], [0.98, 0.53])).toEqual(['blue', 'green']);
  expect((await edited.pixel([0.02, 0.98]))[0], 'warmer').toBeGreaterThan(46);
  expect(await edited.colors([0.2, 0.7]), 'the sticker, for which Linux needs an emoji font').not.toEqual(['blue']);
  expect(await edited.colors([0.7, 0.8], [0.99, 0.8], [0.3, 0.9]), 'strokes').toEqual(['white', 'white', 'blue']);
  expect(await edited.colors([0.995, 0.2], [0.995, 0.3]), 'two lines of text').toEqual(['white', 'white']);
});

test('an edit outlives a failed export, calls and a failed upload, and leaves nothing behind', async ({ browser }) => {
  const { ana: her, rui: him, anaPage: ana, ruiPage: rui } = await inTalk(browser);
  const { room_id } = await matrix(him, 'POST', '/createRoom', { name: 'Trio', invite: [her.userId] });
  await matrix(her, 'POST', path`/join/${room_id}`);
  const addresses = await countAddresses(ana);
  await attach(ana, 'Foto', cornersPhoto('larga.jpg', [400, 200]));
  await inPreview(ana, 'Editar');
  await drag(slider(ana, 'Canto br'), [
    [0.5, 0.5],
    [-4, 6],
  ]);
  await slider(ana, 'Canto tl').press('Shift+ArrowDown');
  await drag(
    ana.getByRole('group', { name: 'Área do corte' }),
    [
      [0.5, 0.5],
      [1.7, 0.5],
    ],
    'touch',
  );
  await expect(slider(ana, 'Canto br')).toHaveAttribute('aria-valuetext', '100% da largura, 100% da altura');
  await tab(ana, 'Ajustar');
  await slider(ana, 'Exposição').press('ArrowRight');
  await expect(button(ana, 'Zerar Exposição')).toHaveText('1');
  await tab(ana, 'Filtros');
  await expect(radio(ana, 'Noir').locator('img')).toBeAttached();

  const encoder = await ana.evaluateHandle(() => HTMLCanvasElement.prototype.toDataURL);
  await ana.evaluate('HTMLCanvasElement.prototype.toDataURL = () => { throw new Error() }; 0');
  await button(ana, 'Concluir edição').click();
  await expect(ana.getByRole('alert')).toHaveText('não deu para gerar a foto');
  await encoder.evaluate((toDataURL) => void Object.assign(HTMLCanvasElement.prototype, { toDataURL }));
  await button(ana, 'Concluir edição').click();

  const beCalledAway = async (call: string) => {
    await matrix(him, 'PUT', path`/rooms/${room_id}/send/net.brevantis.call/${call}`, { action: 'start' });
    for (const name of ['Mensagem', 'Voltar', nick(him)]) await button(ana, name).click();
  };
  await beCalledAway('1');
  await inPreview(ana, 'Editar de novo');
  await tab(ana, 'Adesivos');
  await button(ana, 'Adesivo 🔥').click();
  await beCalledAway('2');
  await expect(stage(ana)).toContainText('🔥');
  await ana.keyboard.press('Escape');
  await answer(ana, 'Descartar');

  await ana.route('**/upload**', (route) => route.abort());
  await inPreview(ana, 'Enviar foto editada');
  await expect(ana.getByRole('dialog', { name: 'Enviar foto' }).getByRole('alert')).toContainText('sem conexão');
  await ana.unroute('**/upload**');
  expect(await (await fileOf(ana.getByRole('img', { name: 'Foto a enviar' }))).corners()).toEqual([
    'green',
    'green',
    'yellow',
    'yellow',
  ]);

  // A race: the editor is closed while it renders.
  await inPreview(ana, 'Editar de novo');
  await tab(ana, 'Adesivos');
  await button(ana, 'Adesivo 🚀').click();
  await button(ana, 'Concluir edição').evaluate((node: HTMLElement) => {
    node.click();
    document.querySelector<HTMLElement>('[aria-label="Fechar o editor"]')!.click();
  });
  await answer(ana, 'Descartar');
  await inPreview(ana, 'Enviar sem editar');
  expect((await fileOf(button(rui, 'Foto larga.jpg'))).size).toEqual([400, 200]);
  await fileOf(button(ana, 'Foto larga.jpg'));
  await expect.poll(addresses, { message: 'only the photo in the conversation' }).toBe(1);
});

test.describe('on a dense screen', () => {
  test.use({ deviceScaleFactor: 2.625 });

  test('a photo with a sticker stays sharp to its edges, also after a try without a connection', async ({
    browser,
  }) => {
    const { anaPage: ana } = await inTalk(browser);
    const [width, height] = [1001, 403];
    // Lines of one pixel, white and black in turn.
    const data = Uint8ClampedArray.from({ length: width * height * 4 }, (_, at) => (((at >> 2) % width) % 2 ? 0 : 255));
    await attach(ana, 'Foto', { ...cornersPhoto(), buffer: cameraJpeg({ width, height, data }) });
    await inPreview(ana, 'Editar');
    await tab(ana, 'Adesivos');
    await button(ana, 'Adesivo 🚀').click();
    await ana.route('**/html2canvas*', (route) => route.abort(), { times: 2 });
    await button(ana, 'Concluir edição').click();
    await expect(ana.getByRole('alert')).toContainText('sem conexão');
    await button(ana, 'Concluir edição').click();
    await expect(button(ana, 'Editar de novo')).toBeVisible();

    const edited = await fileOf(ana.getByRole('img', { name: 'Foto a enviar' }));
    const top = [0, 1, 500, 501, 1000].map((x): [number, number] => [(x + 0.5) / width, 0]);
    expect(await edited.colors(...top)).toEqual(['white', 'black', 'white', 'black', 'white']);
  });
});

test('a GIF is searched, paged and sent, also after failures', async ({ browser }) => {
  const { anaPage: ana, ruiPage: rui } = await inTalk(browser);
  const open = async () => {
    await button(ana, 'Anexar').click();
    await button(ana, /^GIF\b.*Buscar um GIF/).click();
  };
  const search = ana.getByRole('textbox', { name: 'Buscar GIFs' });
  const tiles = button(ana, /^GIF: /);
  await ana.route('**/v1/gifs?*', (route) => route.fulfill({ status: 503, json: {} }), { times: 1 });
  await open();
  await expect(ana.getByRole('alert')).toHaveText('GIFs indisponíveis no momento.');
  await button(ana, 'Tentar de novo').click();
  await expect(tiles).toHaveCount(12);
  await ana.route('**/v1/gifs?*', (route) => route.abort(), { times: 1 });
  await button(ana, 'Ver mais').click();
  await button(ana, 'Tentar de novo').click();
  await expect(tiles).toHaveCount(24);

  const late = Promise.withResolvers<() => Promise<void>>();
  await ana.route('**/v1/gifs?q=sol*', (route) => late.resolve(() => route.continue()));
  await search.fill('sol');
  const answerLate = await late.promise;
  await search.fill('CORACAO');
  await expect(tiles).toHaveCount(3);
  await Promise.all([ana.waitForResponse('**/v1/gifs?q=sol*'), answerLate()]);

  await ana.route('**/full.gif', (route) => route.fulfill({ status: 500 }), { times: 1 });
  await button(ana, 'GIF: Coração batendo').click();
  await expect(ana.getByRole('alert')).toHaveText('não deu para baixar o GIF');
  await button(ana, 'Enviar de novo').click();
  const gif = button(rui, 'Foto heart0.gif');
  expect((await fileOf(gif)).size).toEqual([240, 240]);
  const before = await gif.screenshot();
  await expect.poll(async () => before.equals(await gif.screenshot()), { message: 'it moves' }).toBe(false);

  await open();
  await expect(search).toHaveValue('CORACAO');
});
