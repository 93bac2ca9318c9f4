/*
 * Checks the functions that turn what a mini-app, its developer or an archive supplies into
 * validated data. Tables of examples pin down results and error texts, with `FORM`, `MANIFEST` and
 * `PAGE` as samples that each touch many rules at once. The archive tests build real zips in
 * memory and pass them through `readZip` and then `importAppFiles`. The last group gives up exact
 * results: it feeds in generated, damaged and very long input, and asks only that readers do not
 * throw, that a bad archive is rejected with an `Error`, and that the time stays bounded.
 */
import * as fc from 'fast-check';
import { strToU8, type Zippable, zipSync } from 'fflate';
import { describe, expect, it } from 'vitest';
import { cpuTime } from '../../base/cpuTime.testing';
import { damaged } from '../damaged.testing';
import { appActionsError, messageAppEntries } from './actions';
import { planAppCall } from './calls';
import { parseAppMessage } from './frameMessages';
import { highlight, langOf } from './highlight';
import { htmlFragment, importAppFiles } from './importing';
import { type ModalSpec, modalAnswer, modalInitial, validateModal } from './modals';
import { appStyle, appStyleValue } from './style';
import { readZip } from './zip';

// The expected part leaves out `type`, which the test adds; undefined means that the message is
// refused. The notify row shows that the leading blank is kept and counts towards the 300
// characters, while a private reply loses its outer blanks.
it.each<[object, object | undefined]>([
  [{ type: 'chat.hello', more: 1 }, {}],
  [{ type: 'chat.resize', height: 50 }, { height: 120 }],
  [{ type: 'chat.resize', height: 300.5 }, { height: 301 }],
  [{ type: 'chat.resize', height: '300' }, undefined],
  [
    { type: 'chat.call', id: 7, method: 'modal', args: 'x' },
    { id: 7, method: 'modal', args: {} },
  ],
  [{ type: 'chat.call', id: 7, method: 'toString' }, undefined],
  [{ type: 'chat.replyPrivate', text: ' oi ' }, { text: 'oi' }],
  [{ type: 'chat.notify', text: ` ${'a'.repeat(400)}` }, { text: ` ${'a'.repeat(299)}` }],
  [{ type: 'chat.compose', text: ' ' }, undefined],
  [
    { type: 'chat.console', level: 'debug', text: '' },
    { level: 'log', text: '' },
  ],
])('reads a frame’s message %#', (sent, read) => {
  expect(parseAppMessage(sent)).toEqual(read && { type: (sent as { type: string }).type, ...read });
});

/**
 * The label is the id in capitals, which is why the errors below name "A" for the action 'a'.
 */
const action = (id: string, more = {}) => ({ id, label: id.toUpperCase(), ...more });
const hovering = { hover: true, icon: 'star' };

// The first row passes although a submenu item repeats its parent's id. In the second the six
// entries are invalid themselves, so the count has to be checked before the entries.
it.each<[object[], string | undefined]>([
  [[action('a', { ...hovering, items: [action('a', { icon: '🎲' })] })], undefined],
  [Array(6).fill({}), 'no máximo 5 ações por app'],
  [[action('x', { label: '' })], 'ação "x": nome de 1 a 30 letras'],
  [[action('a'), action('a')], 'ação "A": id repetido'],
  [[action('a', { icon: 'zap' })], 'ação "A": ícone deve ser um nome da lista ou um emoji'],
  [[action('a', { hover: true })], 'ação "A": para ir no hover precisa de ícone'],
  [[action('a', hovering), action('b', hovering)], 'no máximo 1 ação no hover por app'],
  [[action('a', { items: [] })], 'ação "A": submenu com 1 a 8 itens'],
  [[action('a', { items: [action('b', { hover: false })] })], 'item "B" de ação "A": submenu tem um nível só'],
])('checks actions %#', (actions, error) => {
  expect(appActionsError(actions)).toBe(error);
});

it('puts one action of each of three apps on the quick bar', () => {
  // Four apps with three actions each give 12 menu entries. The quick bar takes the first hovering
  // action, 'b', of w, x and y; 'c' and the fourth app get no place.
  const apps = [...'wxyz'].map((id) => ({ id, actions: [action('a'), action('b', hovering), action('c', hovering)] }));
  const { menu, group, hover } = messageAppEntries(apps);
  expect([menu.length, group, hover.map((one) => one.app + one.action.id)]).toEqual([12, true, ['wb', 'xb', 'yb']]);
});

// Tokens are joined by bars, plain text without its kind. `iffy` must not begin with a keyword,
// `0x1F` and `2pxx` must not begin with a number, and an unclosed string or template runs on to
// the end of the line or code.
it.each([
  ['a.js', 'if (x) foo(1.5); // c', 'kw:if| |punct:(|x|punct:)| |fn:foo|punct:(|num:1.5|punct:)|punct:;| |com:// c'],
  ['a.js', 'iffy 0x1F "a\\"b\n`c\nd', 'iffy 0x1F |str:"a\\"b|\n|str:`c\nd'],
  [
    'a.css',
    'a:hover{width: 50%;top:2pxx #fff}',
    'prop:a|punct::|hover|punct:{|prop:width|punct::| |num:50%|punct:;|prop:top|punct::|2pxx |num:#fff|punct:}',
  ],
  ['a.html', `<a b-c="d"/><!-- e -->d'agua`, `tag:<a| |attr:b-c|=|str:"d"|tag:/>|com:<!-- e -->|d|str:'agua`],
])('colours %s: %s', (file, code, tokens) => {
  const written = highlight(code, langOf(file)).map(({ kind, text }) => (kind === 'text' ? text : `${kind}:${text}`));
  expect(written.join('|')).toBe(tokens);
});

it('hands a frame only harmless style values', () => {
  for (const bad of ['', 'a;b', 'URL (x)', 'eXpression', 'a'.repeat(301)]) expect(appStyleValue(bad)).toBeUndefined();
  const values: Record<string, string> = { '--sans': ' "Inter", serif ', '--pr': 'url(x)', '--outra': '1' };
  expect(appStyle((name) => values[name], 'f')).toEqual({ vars: { '--sans': '"Inter", serif' }, fontFace: 'f' });
});

/**
 * Several values need repair: a limit given as '3.9', an empty initial number, and a selected
 * value that is no option. The id `constructor` checks that inherited properties are not taken for
 * answers.
 */
const FORM = {
  title: ' Pedido ',
  fields: [
    { id: 'nome', label: 'Nome', required: true, maxLength: '3.9', value: 'Mariana' },
    { id: 'kg', type: 'number', label: 'Peso', min: 0.5, max: '9', value: '' },
    {
      id: 'cor',
      type: 'select',
      label: 'Cor',
      required: true,
      options: ['azul', { value: 2, label: 'Dois' }],
      value: 'x',
    },
    { id: 'constructor', type: 'checkbox', label: 'Aceito', required: true },
  ],
};

describe('a modal form', () => {
  const { spec } = validateModal(FORM) as { spec: ModalSpec };
  // Valid answers to the whole form. Each refusal below replaces just one of them, so the error
  // can come only from that field.
  const filled = { nome: ' Ana ', kg: '3,5', cor: '2', constructor: true };

  it('is normalised, filled in and answered', () => {
    expect(spec).toMatchObject({ title: 'Pedido', submit: 'Confirmar', cancel: 'Cancelar' });
    // `toStrictEqual` also counts keys that hold undefined, so this fails if the empty initial
    // value leaves a `value` key behind.
    expect(spec.fields[1]).toStrictEqual({ id: 'kg', type: 'number', label: 'Peso', min: 0.5, max: 9 });
    expect(modalInitial(spec)).toEqual({ nome: 'Mar', kg: '', cor: 'azul', constructor: false });
    expect(modalAnswer(spec, filled)).toEqual({ ok: true, values: { ...filled, nome: 'Ana', kg: 3.5 } });
    expect(modalAnswer(spec, { ...filled, kg: '' })).toMatchObject({ values: { kg: '' } });
  });

  // Some rows break two rules and so fix the order of the checks: the second 'a' and the 'date'
  // field both lack a label, yet the repeated id and the unknown type are reported.
  it.each<[unknown, string]>([
    [{}, 'fields precisa ser uma lista'],
    [Array(13).fill({}), 'no máximo 12 campos'],
    [[{ id: '1' }], 'id de campo inválido: "1" (letras, números, _ e -)'],
    [[{ id: 'a', label: 'A' }, { id: 'a' }], 'campo repetido: a'],
    [[{ id: 'a', type: 'date' }], 'tipo de campo desconhecido em "a": date'],
    [[{ id: 'a', label: 'A', type: 'select', options: ['x', { value: 'x' }] }], 'opção repetida em "a": x'],
    [[{ id: 'a', label: 'A', type: 'number', min: 1, max: 0 }], 'min maior que max em "a"'],
  ])('is refused %#', (fields, error) => {
    expect(validateModal({ title: 'T', fields })).toEqual({ ok: false, error });
  });

  // 'Dois' is the label of an option whose value is '2', and only values are accepted. The string
  // 'true' does not tick a checkbox.
  it.each([
    ['nome', ' ', 'Preencha “Nome”.'],
    ['nome', 'Anna', '“Nome” passa de 3 letras.'],
    ['kg', '1,2,3', '“Peso” precisa ser um número.'],
    ['kg', '0', '“Peso” não pode ser menor que 0.5.'],
    ['cor', 'Dois', 'Escolha uma opção em “Cor”.'],
    ['constructor', 'true', 'Marque “Aceito”.'],
  ])('refuses %s = "%s"', (field, answer, error) => {
    expect(modalAnswer(spec, { ...filled, [field]: answer })).toEqual({ ok: false, field, error });
  });
});

/**
 * Mixes valid entries with ones to be dropped: an unknown category, a command that is no object,
 * an action without a label, and a bot name and an event that are numbers.
 */
const MANIFEST = {
  name: 'Dados',
  view: 'modal',
  category: 'outra',
  commands: [{ name: '/Rolar' }, 5],
  actions: [action('a'), { id: 'b' }],
  permissions: ['cartoes'],
  bot: { nick: 'dado', name: 5 },
  webhook: { url: 'https://a.example', events: ['a.b', 1] },
};

/**
 * The capitals in BODY, and a `<header>` that must not be taken for `<head>`, test the matching of
 * tags. The run of line breaks has to shrink to two.
 */
const PAGE = `<!doctype html><html><head><title>x</title></head><BODY class="a"><!-- c --><header>oi</header>



<link rel="x"><script src="a.js"> </script><script>1</script></body></html>`;

/**
 * `more` takes entries that are already bytes, with their own options, such as level 0 for data
 * stored uncompressed.
 */
const zipOf = (files: Record<string, string>, more: Zippable = {}) =>
  zipSync({ ...Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)])), ...more });

describe('an archive', () => {
  it('gives its app', async () => {
    const long = Array.from({ length: 20_000 }, (_, n) => n).join();
    const zip = zipOf(
      {
        'src/App.JS': `\ufeff${long}`,
        'Index.html': PAGE,
        'app.json': '{',
        'manifesto.json': JSON.stringify(MANIFEST),
        'b/app.json': '{',
        'b/app.js': '',
        'LEIA.md': '',
        'foto.png': '',
        'grande.js': 'a'.repeat(524_289),
      },
      { 'a.css': [strToU8('ação'), { level: 0 }] },
    );
    // The byte order mark is gone from app.js. The second app.json is ignored silently because a
    // manifest was already found. foto.png and the file of 524,289 bytes are not even listed as
    // skipped, so `readZip` itself leaves them out.
    expect(importAppFiles(await readZip(zip))).toEqual({
      files: [
        { name: 'app.js', content: long },
        { name: 'index.html', content: '<header>oi</header>\n\n<script>1</script>\n' },
        { name: 'a.css', content: 'ação' },
      ],
      manifest: {
        name: 'Dados',
        view: 'modal',
        commands: [{ name: 'rolar', description: '' }],
        actions: [action('a')],
        permissions: ['cartoes.enviar'],
        bot: { nick: 'dado' },
        webhook: { url: 'https://a.example', events: ['a.b'] },
      },
      skipped: ['app.json (JSON inválido)', 'b/app.js (já existe um arquivo com esse nome)'],
    });
  });

  it('is read up to 200 entries, of which ten are taken', async () => {
    const many = Object.fromEntries(Array.from({ length: 250 }, (_, n) => [`a${n}.js`, '']));
    const { files, skipped } = importAppFiles(await readZip(zipOf(many)));
    // 10 taken and 190 skipped make 200, so the last 50 of the 250 entries are never handed over.
    expect([files.length, skipped.length, skipped[0]]).toEqual([10, 190, 'a10.js (máximo de 10 arquivos)']);
  });

  it('is refused when it is none, or broken', async () => {
    // A zip's end record alone takes 22 bytes, so 21 cannot hold one. In the next case the end
    // record is intact, but every offset is off by one.
    await expect(readZip(new Uint8Array(21))).rejects.toThrow('não parece um arquivo .zip');
    await expect(readZip(zipOf({ 'a.js': '1' }).slice(1))).rejects.toThrow('zip corrompido');
  });

  it('is not inflated beyond the limit, whatever an entry claims', async () => {
    const zip = zipSync({ 'a.js': new Uint8Array(20_000_000) });
    const view = new DataView(zip.buffer);
    // Without an archive comment, the offset of the central directory stands 6 bytes before the
    // end. In the directory's entry, the compressed size is at byte 20 and the uncompressed size
    // at byte 24, which now claims 10 bytes instead of 20 million.
    const central = view.getUint32(zip.length - 6, true);
    view.setUint32(central + 24, 10, true);
    // The data is truncated too: a reader that inflates past the limit comes to its end and fails.
    view.setUint32(central + 20, view.getUint32(central + 20, true) - 100, true);
    // The oversized entry is left out, and the archive as a whole is still read.
    expect(await readZip(zip)).toEqual([]);
  });
});

describe('whatever comes in', () => {
  it('no reader fails', async () => {
    const message = { type: 'chat.call', id: 1, method: 'store', args: {}, text: 'a' };
    const actions = [action('a', { ...hovering, items: [action('b')] })];
    await fc.assert(
      fc.property(damaged([message, actions, FORM, MANIFEST]), fc.anything(), (values, any) => {
        for (const value of [values, any].flat()) {
          parseAppMessage(value);
          appActionsError(value);
          appStyleValue(value);
          planAppCall([], [], value, value, value);
          // `JSON.stringify` gives undefined for undefined itself, hence the empty string in its
          // place.
          importAppFiles([{ name: 'app.json', content: JSON.stringify(value) ?? '' }]);
          const form = validateModal(value);
          // Results are not compared here: a refused form or answer is fine, an exception is not.
          if (form.ok) for (const answers of [any, modalInitial(form.spec)]) modalAnswer(form.spec, answers);
        }
      }),
      { numRuns: 300 },
    );
  });

  it('an archive is read or refused', async () => {
    const zip = zipOf({ 'a.js': 'abcabcabc'.repeat(9), 'b.css': 'x' });
    const changes = fc.array(fc.tuple(fc.nat(zip.length - 1), fc.nat(255)));
    await fc.assert(
      fc.asyncProperty(changes, async (bytes) => {
        // Each run damages its own copy, so changes do not pile up in the shared archive.
        const copy = zip.slice();
        for (const [at, value] of bytes) copy[at] = value;
        // With both handlers in one `then`, the second sees only rejections of `readZip`. An error
        // thrown by `importAppFiles` still fails the test.
        await readZip(copy).then(importAppFiles, (error) => expect(error).toBeInstanceOf(Error));
      }),
    );
  });

  // Each piece opens something that never closes, or makes a pattern start again at each
  // repetition, which is where a careless pattern becomes quadratic.
  it.each(['a', '1', ' ', '"\\', '/*', '<!--', '<link ', '<script ', '<body ', '<title>', '</body ', 'a ', '-'])(
    'a long run of %j takes no time, and is highlighted whole',
    (piece) => {
      const code = `${piece.repeat(200_000 / piece.length)}x`;
      const before = cpuTime();
      for (const language of ['js', 'css', 'html'])
        expect(highlight(code, language).reduce((all, { text }) => all + text, '') === code).toBe(true);
      // The three pages put the run outside a body, inside one, and before a single `>` that
      // closes only the last tag.
      for (const page of [code, `<body>${code}`, `${code}>`]) htmlFragment(page);
      // Quadratic work would take a minute.
      expect(cpuTime() - before).toBeLessThan(5000);
    },
  );
});
