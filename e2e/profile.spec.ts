import { expect, type Page } from '@playwright/test';
import { PICTURES, paint } from '../server/demo/pictures';
import { channel } from '../server/testing';
import { path } from '../src/api/operation';
import { localpart } from '../src/text/nick';
import { adult, button, matrix, openAs, test, textbox, toMenu, toTab } from './people';

const url = process.env.APP!;

async function edit(page: Page): Promise<void> {
  await toMenu(page);
  await button(page, 'Editar nome e status').click();
}

test('a new nick and photo reach the others, and stand after a reload like presence and status', async ({
  browser,
}) => {
  const [ana, rui] = await Promise.all([adult('ana'), adult('rui')]);
  const { roomId, name } = await channel({ api: url, url }, rui);
  await matrix(ana, 'POST', path`/join/${roomId}`);
  await matrix(ana, 'PUT', path`/rooms/${roomId}/send/m.room.message/1`, { msgtype: 'm.text', body: 'oi' });
  const [page, other] = await Promise.all([openAs(browser, ana), openAs(browser, rui)]);
  await toTab(other, 'Canais');
  const row = other.getByRole('button', { name: new RegExp(`^canal ${name}`) });
  await expect(row).toContainText(`${localpart(ana.userId)}: oi`);

  await edit(page);
  const nick = `Lia${Date.now().toString(36)}`;
  for (const [typed, refusal] of [
    ['', 'Seu nome não pode ficar vazio.'],
    ['duas palavras', 'O apelido não pode ter espaço.'],
  ] as const) {
    await textbox(page, 'Nome').fill(typed);
    await button(page, 'Salvar').click();
    await expect(page.getByRole('alert')).toHaveText(refusal);
  }
  await textbox(page, 'Nome').fill(nick);
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Trocar foto do perfil').click();
  await (await chooser).setFiles({ name: 'foto.png', mimeType: 'image/png', buffer: paint(PICTURES[0]!) });
  await textbox(page, 'Mensagem de status').fill('no trem');
  await page.getByRole('radio', { name: 'Ocupado' }).click();
  await button(page, 'Salvar').click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await button(page, 'Voltar').click();
  await expect(page.getByText('no trem')).toBeVisible();
  await expect(row).toContainText(`${nick}: oi`);
  expect(await matrix(ana, 'GET', path`/profile/${ana.userId}`)).toMatchObject({
    displayname: nick,
    avatar_url: expect.stringMatching(/^mxc:/),
  });

  await page.reload();
  await edit(page);
  await expect(textbox(page, 'Nome')).toHaveValue(nick);
  await expect(textbox(page, 'Mensagem de status')).toHaveValue('no trem');
  await expect(page.getByRole('radio', { name: 'Ocupado' })).toBeChecked();
  await page.getByRole('radio', { name: 'Invisível' }).click();
  await expect(textbox(page, 'Mensagem de status')).not.toBeEditable();
});

test('a profile photo leaves without the place where it was taken', async ({ browser }) => {
  const ana = await adult('ana');
  const page = await openAs(browser, ana);
  const jpeg = await page.screenshot({ type: 'jpeg', clip: { x: 0, y: 0, width: 64, height: 64 } });
  const place = 'GPS 23.5505 S 46.6333 W';
  const tags = Buffer.from(`Exif\0\0MM\0*\0\0\0\x08\0\0\0\0\0\0${place}`, 'latin1');
  const buffer = Buffer.concat([
    jpeg.subarray(0, 2),
    Buffer.of(0xff, 0xe1, 0, tags.length + 2),
    tags,
    jpeg.subarray(2),
  ]);

  await edit(page);
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Trocar foto do perfil').click();
  const saved = page.waitForResponse('**/avatar_url');
  await (await chooser).setFiles({ name: 'casa.jpg', mimeType: 'image/jpeg', buffer });
  const { avatar_url: mxc } = (await saved).request().postDataJSON();

  const { baseUrl, accessToken } = await adult('curioso');
  const download = await fetch(`${baseUrl}/_matrix/client/v1/media/download/${mxc.slice('mxc://'.length)}`, {
    headers: { authorization: `Bearer ${accessToken}` },
  });
  const served = Buffer.from(await download.arrayBuffer());
  expect(served.subarray(-100)).toEqual(jpeg.subarray(-100));
  expect(served.includes(place)).toBe(false);
});
