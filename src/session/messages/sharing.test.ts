/*
 * Checks that places and people survive the way into message content and back, with rounding,
 * trimming and shortening applied, and that invalid ones give null.
 */
import { expect, it } from 'vitest';
import { contactContent, geoUri, locationContent, mapUrl, parseContact, parseGeoUri, parseLocation } from './sharing';

it('shares a place', () => {
  // The body gets five decimals and the URI six, so -46.6333094 becomes -46.63331 and -46.633309;
  // the accuracy of 12.4 m is rounded to 12.
  const place = locationContent(-23.5505199, -46.6333094, '', 12.4)!;
  expect(place.body).toBe('Localização: -23.55052, -46.63331');
  expect(place.geo_uri).toBe('geo:-23.55052,-46.633309;u=12');
  expect(parseLocation(place)).toEqual({ lat: -23.55052, lon: -46.633309, accuracy: 12, label: '' });
  expect(parseLocation(locationContent(0, 180, ' Praça da Sé ')!)).toEqual({ lat: 0, lon: 180, label: 'Praça da Sé' });
  expect([locationContent(91, 0), locationContent(Number.NaN, 0)]).toEqual([null, null]);
  expect(geoUri(0.0000004, -1.1)).toBe('geo:0,-1.1');
  expect(new URL(mapUrl({ lat: -1.5, lon: 2 }))).toMatchObject({ search: '?mlat=-1.5&mlon=2', hash: '#map=16/-1.5/2' });
});

// An altitude and unknown parameters are skipped and letter case is ignored, while a negative
// accuracy is dropped without losing the point.
it.each([
  ['GEO:1,2,30;x=1;U=4.6', { lat: 1, lon: 2, accuracy: 5 }],
  ['geo:1,2;u=-3', { lat: 1, lon: 2 }],
  ['geo:91,0', null],
  ['geo:1,2?z=3', null],
  ['geo:1', null],
])('reads %s', (uri, point) => {
  expect(parseGeoUri(uri)).toEqual(point);
});

it('shares a person', () => {
  const person = { userId: '@bia:x.y', name: ` ${'b'.repeat(70)}`, vorla: ' oi ' };
  const content = contactContent(person)!;
  expect(content.body).toBe(`Contato: ${'b'.repeat(60)} (@bia:x.y)`);
  expect(parseContact(content)).toEqual({ userId: '@bia:x.y', name: 'b'.repeat(60), vorla: 'oi' });
  // Each override spoils one thing about an otherwise valid person.
  for (const refused of [{ userId: 'bia' }, { name: ' ' }, { invisible: true }]) {
    expect(contactContent({ ...person, ...refused })).toBeNull();
  }
});
