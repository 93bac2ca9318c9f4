/*
 * Tells the state of a Brazilian postal code, and the city if it is the state's capital, by
 * looking up the first five digits in a table of ranges. The table must stay sorted by `from`,
 * since the last row that begins at or below the code wins.
 */
import type { CepPlace } from '../../../src/api/channels';
import { Refusal } from '../request';

/** By the first five digits of a postal code: where each state's codes begin, and the range of its capital. */
const STATES: [from: number, state: string, capital?: string, first?: number, last?: number][] = [
  [1000, 'SP', 'São Paulo', 1000, 5999],
  [8000, 'SP', 'São Paulo', 8000, 8499],
  [20000, 'RJ', 'Rio de Janeiro', 20000, 23799],
  [29000, 'ES', 'Vitória', 29000, 29099],
  [30000, 'MG', 'Belo Horizonte', 30000, 31999],
  [40000, 'BA', 'Salvador', 40000, 42599],
  [49000, 'SE', 'Aracaju', 49000, 49098],
  [50000, 'PE', 'Recife', 50000, 52999],
  [57000, 'AL', 'Maceió', 57000, 57099],
  [58000, 'PB', 'João Pessoa', 58000, 58099],
  [59000, 'RN', 'Natal', 59000, 59139],
  [60000, 'CE', 'Fortaleza', 60000, 61599],
  [64000, 'PI', 'Teresina', 64000, 64099],
  [65000, 'MA', 'São Luís', 65000, 65109],
  [66000, 'PA', 'Belém', 66000, 66999],
  [68900, 'AP', 'Macapá', 68900, 68914],
  [69000, 'AM', 'Manaus', 69000, 69099],
  [69300, 'RR', 'Boa Vista', 69300, 69339],
  [69400, 'AM'],
  [69900, 'AC', 'Rio Branco', 69900, 69923],
  [70000, 'DF', 'Brasília', 70000, 72799],
  [72800, 'GO'],
  [73000, 'DF', 'Brasília', 73000, 73699],
  [73700, 'GO', 'Goiânia', 74000, 74899],
  [76800, 'RO', 'Porto Velho', 76800, 76834],
  [77000, 'TO', 'Palmas', 77000, 77299],
  [78000, 'MT', 'Cuiabá', 78000, 78109],
  [79000, 'MS', 'Campo Grande', 79000, 79129],
  [80000, 'PR', 'Curitiba', 80000, 82999],
  [88000, 'SC', 'Florianópolis', 88000, 88099],
  [90000, 'RS', 'Porto Alegre', 90000, 91999],
];

/** Outside the capitals only the state is known. */
export function placeOf(cep: string): CepPlace {
  // A code that isn't exactly eight digits, hyphen included, becomes 0, which lies below the first
  // row and so ends in the 404.
  const area = /^\d{8}$/.test(cep) ? Number(cep.slice(0, 5)) : 0;
  // 13010 falls to the row from 8000: state SP, but outside 8000 to 8499, so the city stays empty.
  // Rows without a capital get the range 0 to 0, which no listed code meets.
  const [, state, capital = '', first = 0, last = 0] = STATES.findLast(([from]) => from <= area) ?? [];
  if (!state) throw new Refusal(404, 'CEP não encontrado.');
  return { city: first <= area && area <= last ? capital : '', state };
}
